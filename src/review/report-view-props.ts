import type { ReportReview, ReportReviewState } from '@/review/report-review'
import type { ReportEditors } from '@/review/use-report-editors'
import type { ReportTrends } from '@/review/use-report-trends'

/** One report as each part of its screen needs it. */
export interface ReportViewProps {
  id: string
  review: ReportReview
  state: ReportReviewState
  trends: ReportTrends
  editors: ReportEditors
  /** The screen around it has a head of its own. */
  embedded: boolean
  onBack: () => void
}
