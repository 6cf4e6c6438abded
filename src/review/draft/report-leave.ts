import { alerts } from '@/platform/alerts'
import { t } from '@/ui/locale'

export type LeaveChoice = 'stay' | 'discard' | 'save'

interface LeaveRequest {
  dirty: boolean
  busy: boolean
  /** The screen is still there, and so is its account. */
  current: () => boolean
  choose: () => Promise<LeaveChoice>
  /** Both give true when they are done, and otherwise have told the person why not. */
  save: () => Promise<boolean>
  discard: () => Promise<boolean>
}

/** Whether the report may be left. Unsaved edits are asked about first. */
export async function requestReportLeave(request: LeaveRequest): Promise<boolean> {
  const { dirty, busy, current, choose, save, discard } = request
  if (busy || !current()) return false
  if (!dirty) return true
  const choice = await choose()
  if (!current() || choice === 'stay') return false
  const isDone = await (choice === 'save' ? save() : discard())
  return isDone && current()
}

const CHOICES: readonly LeaveChoice[] = ['stay', 'discard', 'save']

export async function askAboutUnsavedEdits(): Promise<LeaveChoice> {
  const answer = await alerts.show(t('reportDetail.unsavedTitle'), t('reportDetail.unsavedBody'), [
    { text: t('reportDetail.keepEditing'), style: 'cancel' },
    { text: t('reportDetail.discardChanges'), style: 'destructive' },
    { text: t('reportDetail.saveAndContinue') },
  ])
  return CHOICES[answer] ?? 'stay'
}
