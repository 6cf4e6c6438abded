import { ReportDetailContent } from '@/review/report-detail-content'
import { useRouteParams } from '@/ui/use-route-params'

/** A report on a screen of its own. Another report gets another screen, with nothing of this one. */
export function ReportScreen() {
  const { id } = useRouteParams<{ id: string }>()
  return <ReportDetailContent key={id} id={id} />
}
