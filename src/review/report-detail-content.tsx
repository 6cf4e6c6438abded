import { useCallback } from 'react'
import { StyleSheet, View } from 'react-native'
import { ReportProcessingView } from '@/capture/report-processing-view'
import { queueStage } from '@/capture/upload-api'
import { useReportEditors } from '@/review/editors/use-report-editors'
import { LoadFailedView } from '@/review/load-failed-view'
import { NewReportView } from '@/review/new-report-view'
import { SavedReportView } from '@/review/saved-report-view'
import { type ReportHost, useReportReview } from '@/review/use-report-review'
import { BrandSpinner } from '@/ui/brand-spinner'
import { t } from '@/ui/locale'

interface ReportDetailContentProps extends ReportHost {
  id: string
}

/** One lab report: to be checked and saved while it is new, to be read and corrected later. */
export function ReportDetailContent({ id, ...host }: ReportDetailContentProps) {
  const { review, state, isDirty, trends } = useReportReview(id, host)
  const editors = useReportEditors()
  const { progress, saved, draft, queueStatus } = state
  const embedded = host.embedded ?? false
  const goBack = useCallback(() => void review.leave({ to: 'back' }), [review])

  if (progress === 'loading') {
    return (
      <View aria-label={t('reportDetail.opening')} style={styles.loading}>
        <BrandSpinner size="small" />
      </View>
    )
  }
  if (progress === 'failed') {
    return <LoadFailedView embedded={embedded} onRetry={review.retry} onBack={goBack} />
  }
  const view = { id, review, state, trends, editors, embedded, onBack: goBack }
  if (saved) return <SavedReportView {...view} saved={saved} isDirty={isDirty} />
  if (!draft) return null
  if (draft.value.report.status === 'processing') {
    return (
      <ReportProcessingView
        {...queueStatus}
        stage={queueStatus ? queueStage(queueStatus) : 'queued'}
        onBack={goBack}
      />
    )
  }
  return <NewReportView {...view} draft={draft} />
}

const styles = StyleSheet.create({
  loading: { flex: 1, alignItems: 'center', justifyContent: 'center' },
})
