import { usePreventRemove } from 'expo-router'
import { useState } from 'react'
import { askToDiscard, type DiscardQuestion } from '@/ui/unsaved-edits'

interface HoldOptions {
  /** While something is being saved, nobody leaves: it may fail, and then it would be lost. */
  isBusy?: boolean
  question?: DiscardQuestion
}

/**
 * For a form: whichever way leads out of its screen, the person is asked before unsaved edits are lost. Gives the
 * way to let go of the screen in the moment in which it leaves by itself.
 */
export function useUnsavedEdits(isUnsaved: boolean, { isBusy, question }: HoldOptions = {}) {
  const [isDiscarded, setDiscarded] = useState(false)
  return usePreventRemove(isUnsaved && !isDiscarded, async ({ repeat }) => {
    if (isBusy || !(await askToDiscard(question))) return
    setDiscarded(true)
    repeat()
  })
}
