import { useCallback, useState } from 'react'
import type { UploadGroup } from '@/capture/upload-tab/paper-groups'
import { papersOf } from '@/capture/upload-tab/upload-selection'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'
import { configureSoftLayoutTransition } from '@/ui/soft-layout-transition'

const idsOf = (group: UploadGroup) => papersOf(group).map(({ id }) => id)

/**
 * Which cards show their papers: none at first. Remembered by the papers, for a card is named after its newest one,
 * and must not close when another arrives.
 */
export function useOpenCards() {
  const reduceMotion = useReduceMotionEnabled()
  const [opened, setOpened] = useState<ReadonlySet<string>>(new Set())
  const isOpen = (group: UploadGroup) => idsOf(group).some((id) => opened.has(id))
  const open = (group: UploadGroup) => setOpened((before) => new Set([...before, ...idsOf(group)]))
  const toggle = useCallback(
    (group: UploadGroup) => {
      configureSoftLayoutTransition(reduceMotion)
      setOpened((before) => {
        const others = new Set(before)
        for (const id of idsOf(group)) others.delete(id)
        return others.size < before.size ? others : new Set([...before, ...idsOf(group)])
      })
    },
    [reduceMotion],
  )
  return { isOpen, open, toggle }
}

export type OpenCards = ReturnType<typeof useOpenCards>
