import { random } from '@/platform/random'
import { REPORT_ASSOCIATION_FIELDS } from '@/reports/report-associations'
import { type ReportItem, reportItemValue } from '@/results/report-item'
import {
  applyLocalReviewForm,
  applyLocalSourceBlockIdentity,
  formChangesSourceBlockIdentity,
  formChangesValue,
  type ReportItemEditForm,
} from '@/review/draft/edit-form'
import { findRow } from '@/store/row-look-up'

export const countUnconfirmed = (lines: readonly ReportItem[]) =>
  lines.filter(({ verificationStatus }) => verificationStatus === 'unverified').length

/** A line that the service missed, as the person wrote it in. */
export function createLine(reportId: string, form: ReportItemEditForm): ReportItem {
  const line = {
    id: `client:${random.uuid()}`,
    reportId,
    rawName: form.rawName.trim(),
    verificationStatus: 'unverified',
  }
  return applyLocalReviewForm(line, form)
}

/**
 * What was split from one printed result shares its name: it changes for all parts together. The baseline is what the
 * review began from; what was delivered may have been corrected and saved since.
 */
export function editLine(
  lines: readonly ReportItem[],
  edited: ReportItem,
  form: ReportItemEditForm,
  baseline: readonly ReportItem[],
  delivered: readonly ReportItem[] = baseline,
): ReportItem[] {
  const { sourceBlockKey } = edited
  const isRenamed = sourceBlockKey && formChangesSourceBlockIdentity(edited, form)
  return lines.map((line) => {
    if (line.id === edited.id) {
      const original = findOriginal(line, baseline)
      return applyLocalReviewForm(takeBackValue(original, form, delivered), form)
    }
    const isOfBlock = isRenamed && line.sourceBlockKey === sourceBlockKey
    return isOfBlock ? applyLocalSourceBlockIdentity(line, form) : line
  })
}

/**
 * What a correction begins from: the line as it was received or saved, on the trend that it has by now. So a result
 * that is typed back is no correction, and has the flag again that the paper gave it.
 */
function findOriginal(line: ReportItem, baseline: readonly ReportItem[]): ReportItem {
  const original = findRow(baseline, 'id', line.id)
  const isOfSameIndicator = (['indicatorId', 'indicatorKey', 'matchReason'] as const).every(
    (member) => (line[member] ?? null) === (original?.[member] ?? null),
  )
  if (!original || !isOfSameIndicator) return line
  const trend = REPORT_ASSOCIATION_FIELDS.map((field) => [field, line[field]])
  return { ...original, ...Object.fromEntries(trend) }
}

/** A result that was corrected, saved and is typed back has all again that it was delivered with. */
function takeBackValue(
  line: ReportItem,
  form: ReportItemEditForm,
  delivered: readonly ReportItem[],
): ReportItem {
  const before = findRow(delivered, 'id', line.id)
  const isTypedBack = before && formChangesValue(line, form) && !formChangesValue(before, form)
  return isTypedBack ? { ...line, ...reportItemValue(before), patternRaw: before.patternRaw } : line
}
