import { useEffect, useEffectEvent, useState, type CSSProperties } from 'react'
import { Modal } from 'react-native'
import { takeBrowserBack } from '@/platform/browser-back'
import { AsLastShown } from '@/ui/as-last-shown'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'
import { type AppModalProps, useOpenModal } from '@/ui/use-open-modal'

/**
 * The toolkit's modal for the browser traps the focus, gives it back and takes Escape as the way
 * back. This adds what the phone does by itself: the modal opened last lies on top, one that is fading
 * out neither changes nor hears anything, and the browser's way back leads out of it, too.
 */
export function AppModal({ children, onDismiss, ...props }: AppModalProps) {
  const reduceMotion = useReduceMotionEnabled()
  const visible = useOpenModal(props)
  const goBack = useEffectEvent(() => props.onRequestClose?.())
  useEffect(() => (visible ? takeBrowserBack(() => goBack()) : undefined), [visible])
  // The toolkit stacks modals in the order of their mounting, so one is mounted only when it opens.
  const [mounted, setMounted] = useState(visible)
  if (visible && !mounted) setMounted(true)
  if (!mounted) return null

  function unmount() {
    setMounted(false)
    onDismiss?.()
  }
  const slides = props.animationType === 'slide'
  return (
    <Modal
      {...props}
      animationType={slides && reduceMotion ? 'fade' : props.animationType}
      visible={visible}
      onDismiss={unmount}
    >
      {/* Takes the focus first: on a button Enter would press it, on a field a keyboard would rise. */}
      <div tabIndex={-1} inert={!visible} style={frame}>
        <AsLastShown visible={visible}>{children}</AsLastShown>
      </div>
    </Modal>
  )
}

const frame: CSSProperties = {
  display: 'flex',
  flexDirection: 'column',
  flex: 1,
  minHeight: 0,
  outline: 'none',
}
