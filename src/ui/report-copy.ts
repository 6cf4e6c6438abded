import { t, type TextKey } from '@/ui/locale'

const step = <const Key extends string>(key: Key, text: TextKey) => ({
  key,
  get label() {
    return t(text)
  },
})

/** The steps of a recognition, in the order in which they are run and shown. */
export const REPORT_PROCESSING_STEPS = [
  step('uploading', 'uploading.stepUploading'),
  step('recognizing', 'uploading.stepRecognizing'),
  step('matching', 'uploading.stepMatching'),
  step('finalizing', 'uploading.stepFinalizing'),
] as const

export const reportReviewTitle = () => t('report.reviewTitle')
export const reportReviewBody = () => t('report.reviewBody')
export const reportSaveCta = () => t('report.saveCta')
export const reportSaveSuccessMessage = () => t('report.saveSuccess')

/** `issueCount` and `stableCount` count clinical boards, `totalIndicators` what stands on them. */
export function getClinicalSummaryTitle({
  totalIndicators,
  issueCount,
  stableCount,
}: {
  totalIndicators: number
  issueCount: number
  stableCount: number
}): string {
  if (totalIndicators === 0) return t('metrics.insufficient')
  if (issueCount === 0) return t('metrics.noCurrentIssue')
  if (stableCount === 0) return t('metrics.attention', { attention: issueCount })
  return t('metrics.stableAndAttention', { stable: stableCount, attention: issueCount })
}

const extractionErrors = new Map<string, readonly [title: TextKey, body: TextKey]>([
  ['image_too_blurry', ['upload.blurryTitle', 'upload.blurryBody']],
  ['no_lab_items_found', ['upload.noItemsTitle', 'upload.noItemsBody']],
  ['llm_timeout', ['upload.timeoutTitle', 'upload.timeoutBody']],
  ['llm_invalid_json', ['upload.invalidTitle', 'upload.invalidBody']],
  ['provider_error', ['upload.providerTitle', 'upload.providerBody']],
])

/** What to tell the person when the recognition of an image failed with a code of the service. */
export function getExtractionErrorCopy(code: string | null | undefined) {
  const [title, body] = extractionErrors.get(code ?? '') ?? [
    'upload.failedTitle' as const,
    'upload.failedBody' as const,
  ]
  return { title: t(title), body: t(body) }
}
