import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { reportAssociation } from '@/reports/report-associations'
import type { LocalObservation } from '@/results/observation-records'
import type { ReportItem } from '@/results/report-item'
import type { useReportTrendSnapshot } from '@/review/destinations/report-trends'
import type { SavedReport } from '@/review/draft/report-loading'
import type { ReportReviewState } from '@/review/draft/report-review'
import { isStoredAlike } from '@/review/draft/review-draft'
import { findRow } from '@/store/row-look-up'
import {
  listReportUserMetricAssignments,
  type ReportUserMetricAssignment,
} from '@/user-metrics/record-listings'
import type { ReportTrendOptions } from '@/user-metrics/trend-destinations'

interface Assignments {
  status: 'loading' | 'ready' | 'error'
  list: readonly ReportUserMetricAssignment[]
}

/** On which trends the results of the report are, and on which the save will put its lines. */
export function useReportTrends(
  id: string,
  { saved, draft, movedResultIds }: ReportReviewState,
  { load, invalidate, resolveAll }: ReturnType<typeof useReportTrendSnapshot>,
) {
  const { assignments, retry } = useAssignments(id, saved, invalidate)
  const destinations = useDestinations(draft?.value.items, resolveAll)
  const movedIds = useMemo(() => {
    const moved = draft?.value.items.filter((line) => isMoved(line, draft.baseline.items)) ?? []
    return new Set([...moved.map((line) => line.id), ...movedResultIds])
  }, [draft, movedResultIds])

  /** By the id of a line or of its result. */
  const findAssignment = (lineOrResultId: string | null | undefined) =>
    assignments.list.find(
      ({ sourceReportItemId, sourceObservationId }) =>
        lineOrResultId &&
        (sourceReportItemId === lineOrResultId || sourceObservationId === lineOrResultId),
    )

  return {
    load,
    retry,
    status: assignments.status,
    destinations,
    /** What the person puts on another trend than it was on. */
    movedIds,
    findAssignment,
    findAssignmentOf: ({ id: resultId, sourceReportItemId }: LocalObservation) =>
      findAssignment(resultId) ?? findAssignment(sourceReportItemId),
    /** A line of a saved report stays where it is until the person moves it. */
    nameTrendOf(line: ReportItem) {
      const assignment = movedIds.has(line.id) ? null : findAssignment(line.id)
      return assignment?.displayName ?? destinations.get(line.id)?.displayName
    },
  }
}

function isMoved(line: ReportItem, baseline: readonly ReportItem[]) {
  const before = findRow(baseline, 'id', line.id)
  return before && !isStoredAlike(reportAssociation(line), reportAssociation(before))
}

const NO_LINES: readonly ReportItem[] = []
const NO_DESTINATIONS: ReadonlyMap<string, ReportTrendOptions> = new Map()

function useDestinations(
  lines = NO_LINES,
  resolveAll: ReturnType<typeof useReportTrendSnapshot>['resolveAll'],
) {
  const [destinations, setDestinations] = useState(NO_DESTINATIONS)
  useEffect(() => {
    // It takes all trends of the person, and a saved report that is only looked at would wait for them.
    if (lines.length === 0) return
    let isWanted = true
    const settle = (found: typeof destinations) => {
      if (isWanted) setDestinations(found)
    }
    // Without the trends, each line shows its own name.
    resolveAll(lines).then(settle, () => settle(NO_DESTINATIONS))
    return () => {
      isWanted = false
    }
  }, [lines, resolveAll])
  return lines.length > 0 ? destinations : NO_DESTINATIONS
}

function useAssignments(id: string, saved: SavedReport | null, invalidate: () => void) {
  const [assignments, setAssignments] = useState<Assignments>({ status: 'loading', list: [] })
  const latest = useRef(0)

  const read = useCallback(async () => {
    const reading = ++latest.current
    const found = await listReportUserMetricAssignments(id).then(
      (list): Assignments => ({ status: 'ready', list }),
      (): Assignments => ({ status: 'error', list: [] }),
    )
    if (reading === latest.current) setAssignments(found)
  }, [id])

  useEffect(() => {
    if (!saved) return
    invalidate()
    // What was known stays on the screen meanwhile.
    void read()
  }, [saved, invalidate, read])

  const retry = useCallback(() => {
    setAssignments({ status: 'loading', list: [] })
    void read()
  }, [read])
  return { assignments, retry }
}

export type ReportTrends = ReturnType<typeof useReportTrends>
