import { useLocalSearchParams } from 'expo-router'
import { ReportDetailContent } from '@/review/report-detail-content'

/** A report on a screen of its own. Another report gets another screen, with nothing of this one. */
export function ReportScreen() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <ReportDetailContent key={id} id={id} />
}
