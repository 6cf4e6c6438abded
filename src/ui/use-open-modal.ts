import { use, useEffect, useEffectEvent, useLayoutEffect } from 'react'
import type { ModalProps } from 'react-native'
import { ScreenInSight } from '@/ui/screen-place'
import { ignoreAllPresses, ignoreSecondPress } from '@/ui/second-press'

export interface AppModalProps extends Omit<ModalProps, 'onRequestClose'> {
  /** Asked for by the system's way back. */
  onRequestClose?: () => void
  /** Closes it once the person has left its screen. With null it is there again on their return: it must be answered. */
  onLeave?: (() => void) | null
}

/** Tells whether the modal is to be seen. Meanwhile, and just afterwards, a press made too soon counts for nothing. */
export function useOpenModal({
  visible = true,
  onRequestClose,
  onLeave = onRequestClose,
}: AppModalProps) {
  const isInSight = use(ScreenInSight)
  const isOpen = visible && isInSight
  const leave = useEffectEvent(() => {
    if (visible) onLeave?.()
  })
  useEffect(() => {
    if (!isInSight) leave()
  }, [isInSight])

  useLayoutEffect(() => {
    if (!isOpen) return
    ignoreAllPresses()
    return ignoreSecondPress
  }, [isOpen])
  return isOpen
}
