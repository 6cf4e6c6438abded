import { useRouter } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import type { ReportReview, ReportReviewState } from '@/review/draft/report-review'
import { QuietButton } from '@/review/quiet-button'
import { ReportNotice } from '@/review/report-notice'
import { ButterflyMark } from '@/ui/butterfly-mark'
import { t } from '@/ui/locale'
import { getExtractionErrorCopy } from '@/ui/report-copy'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface ReadingStatusProps {
  review: ReportReview
  state: ReportReviewState
  hasLines: boolean
}

/** How the service got on with the photo, and what can be done where it found nothing. */
export function ReadingStatus({ review, state, hasLines }: ReadingStatusProps) {
  const router = useRouter()
  const { extraction, isReadAgain } = state
  if (isReadAgain || extraction?.status === 'processing') {
    return (
      <View style={styles.reading}>
        <ButterflyMark size={24} anim="flutter" />
        <Text style={styles.text}>{t('reportDetail.recognizing')}…</Text>
      </View>
    )
  }
  const hasFailed = extraction?.status === 'failed'
  const failure =
    hasFailed && extraction.errorCode ? getExtractionErrorCopy(extraction.errorCode) : null
  return (
    <>
      {failure && <ReportNotice {...failure} tone="alert" />}
      {!hasLines && (
        <View style={styles.buttons}>
          <QuietButton
            label={t(hasFailed ? 'reportDetail.recognizeAgain' : 'reportDetail.startRecognition')}
            onPress={() => void review.readAgain()}
          />
          {failure && (
            <QuietButton
              label={t('reportDetail.reupload')}
              onPress={() => router.dismissTo('/upload')}
            />
          )}
        </View>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  reading: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: L.space.sm,
    paddingVertical: L.space.sm,
    paddingHorizontal: L.space.md,
    borderRadius: L.radius.pill,
    backgroundColor: C.sageSoft,
  },
  text: { ...T.bodySm, color: C.sageDeep },
  buttons: { gap: L.space.sm },
})
