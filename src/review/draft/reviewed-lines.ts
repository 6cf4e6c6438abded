import { random } from '@/platform/random'
import type { ReportItem } from '@/results/report-item'
import {
  applyLocalReviewForm,
  applyLocalSourceBlockIdentity,
  formChangesSourceBlockIdentity,
  type ReportItemEditForm,
} from '@/review/draft/edit-form'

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

/** What was split from one printed result shares its name: it changes for all parts together. */
export function editLine(
  lines: readonly ReportItem[],
  edited: ReportItem,
  form: ReportItemEditForm,
): ReportItem[] {
  const { sourceBlockKey } = edited
  const isRenamed = sourceBlockKey && formChangesSourceBlockIdentity(edited, form)
  return lines.map((line) => {
    if (line.id === edited.id) return applyLocalReviewForm(line, form)
    const isOfBlock = isRenamed && line.sourceBlockKey === sourceBlockKey
    return isOfBlock ? applyLocalSourceBlockIdentity(line, form) : line
  })
}
