import type { ReportTrends } from '@/review/destinations/use-report-trends'
import type { ReportReview, ReportReviewState } from '@/review/draft/report-review'
import type { ReportEditors } from '@/review/editors/use-report-editors'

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
