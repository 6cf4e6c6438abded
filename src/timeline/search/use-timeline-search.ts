import { useDeferredValue, useEffect, useMemo, useState } from 'react'
import { workInSlices } from '@/store/work-in-slices'
import { createDayHaystacks } from '@/timeline/search/day-search'
import { buildTimelineSearchSuggestions } from '@/timeline/search/suggestions'
import type { TimelineTabOverview } from '@/timeline/tab/timeline-overview'

/** Closing, the search shows every day until its bar has gone. */
export type SearchPhase = 'closed' | 'open' | 'closing'

export function useTimelineSearch(
  { entries, signals, medications }: TimelineTabOverview,
  today: string,
) {
  const [phase, setPhase] = useState<SearchPhase>('closed')
  const [text, setText] = useState('')
  const isSearching = phase !== 'closed'
  // Typing goes on while the days are gone through.
  const query = useDeferredValue(text.trim())

  const haystackOf = useMemo(() => createDayHaystacks(today, signals), [today, signals])
  useEffect(() => {
    // Ready before the first letter is typed.
    if (isSearching) void workInSlices(entries, haystackOf)
  }, [isSearching, entries, haystackOf])
  const found = useMemo(() => {
    const wanted = query.toLowerCase()
    return wanted ? entries.filter((entry) => haystackOf(entry).includes(wanted)) : entries
  }, [entries, query, haystackOf])
  const suggestions = useMemo(
    () => buildTimelineSearchSuggestions({ ...signals, medications, entries }),
    [signals, medications, entries],
  )

  return {
    phase,
    isSearching,
    text,
    setText,
    query,
    found,
    suggestions,
    open: () => setPhase('open'),
    close() {
      setText('')
      setPhase('closing')
    },
    /** The bar has gone. */
    end: () => setPhase('closed'),
  }
}

export type TimelineSearch = ReturnType<typeof useTimelineSearch>
