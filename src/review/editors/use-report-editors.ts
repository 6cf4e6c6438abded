import { type Dispatch, type SetStateAction, useState } from 'react'
import type { LocalObservation } from '@/results/observation-records'
import type { ReportItem } from '@/results/report-item'
import type { ReportUserMetricAssignment } from '@/user-metrics/record-listings'

/** What goes to another trend: a line under review, or a result that was saved without its line. */
interface TrendTarget {
  item: ReportItem
  /** The trend that the record has it on. */
  assignment?: ReportUserMetricAssignment
  isSavedResult?: boolean
}

interface OpenEditors {
  line: ReportItem | 'new' | null
  observation: LocalObservation | null
  trend: TrendTarget | null
  /** The choice of a trend opens once the editor before it has closed, and that one comes back after it. */
  trendStep: 'waiting' | 'open' | 'closing' | null
}

const NOTHING: OpenEditors = { line: null, observation: null, trend: null, trendStep: null }

/** The editors that lie over the report, one at a time. The actions stay the same, so rows aren't drawn anew. */
export function useReportEditors() {
  const [open, setOpen] = useState(NOTHING)
  const [actions] = useState(() => createActions(setOpen))
  return { open, ...actions }
}

const createActions = (setOpen: Dispatch<SetStateAction<OpenEditors>>) => ({
  openLine: (line: ReportItem | 'new') => setOpen({ ...NOTHING, line }),
  openObservation: (observation: LocalObservation) => setOpen({ ...NOTHING, observation }),
  close: () => setOpen(NOTHING),

  chooseTrend: (trend: TrendTarget) =>
    setOpen((open) => ({ ...open, trend, trendStep: 'waiting' })),
  editorHasClosed: () =>
    setOpen((open) => (open.trendStep === 'waiting' ? { ...open, trendStep: 'open' } : open)),
  /** The editor then shows what was chosen for the line. */
  replaceLine: (line: ReportItem) => setOpen((open) => ({ ...open, line })),
  closeTrend: () => setOpen((open) => ({ ...open, trendStep: 'closing' })),
  /** The editor of a saved result doesn't come back: what it showed is old by now. */
  trendHasClosed: () => setOpen(({ line }) => ({ ...NOTHING, line })),
})

export type ReportEditors = ReturnType<typeof useReportEditors>
