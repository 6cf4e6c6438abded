import { usePreventRemove } from 'expo-router'
import { useState } from 'react'
import { askToDiscard, type DiscardQuestion } from '@/ui/unsaved-edits'
import { useWorkInHand } from '@/ui/work-in-hand'

type OnHeldBack = NonNullable<Parameters<typeof usePreventRemove>[1]>

/**
 * For every screen that isn't left without its say: any way out calls `onHeldBack` instead. Gives the way to let go of
 * the screen in the moment in which it leaves by itself.
 */
export function useHeldScreen(
  isHeld: boolean,
  onHeldBack: OnHeldBack,
  /** False where nothing would be lost: the app itself may then lead elsewhere. */
  isInHand = isHeld,
) {
  useWorkInHand(isInHand)
  return usePreventRemove(isHeld, onHeldBack)
}

interface HoldOptions {
  /** While something is being saved, nobody leaves: it may fail, and then it would be lost. */
  isBusy?: boolean
  question?: DiscardQuestion
}

/** For a form: whichever way leads out of its screen, the person is asked before unsaved edits are lost. */
export function useUnsavedEdits(isUnsaved: boolean, { isBusy, question }: HoldOptions = {}) {
  const [isDiscarded, setDiscarded] = useState(false)
  return useHeldScreen(isUnsaved && !isDiscarded, async ({ repeat }) => {
    if (isBusy || !(await askToDiscard(question))) return
    setDiscarded(true)
    repeat()
  })
}
