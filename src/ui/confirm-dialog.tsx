import { useEffect, useState, type ReactNode } from 'react'
import { CenterDialog, DialogActions, DialogText } from '@/ui/center-dialog'
import { H } from '@/ui/haptics'

export interface ConfirmDialogProps {
  visible: boolean
  title: string
  /** A text, or any view in its place. */
  message?: ReactNode
  confirmLabel: string
  cancelLabel?: string
  destructive?: boolean
  icon?: ReactNode
  confirmDisabled?: boolean
  wide?: boolean
  footnote?: ReactNode
  /** Given a promise, the dialog takes no further press until it has settled. It never hides itself. */
  onConfirm: () => Promise<unknown> | void
  onClose: () => void
}

export function ConfirmDialog({
  visible,
  title,
  message,
  confirmLabel,
  cancelLabel,
  destructive = true,
  icon,
  confirmDisabled,
  wide,
  footnote,
  onConfirm,
  onClose,
}: ConfirmDialogProps) {
  const [work, setWork] = useState<Promise<unknown> | null>(null)
  if (!visible && work) setWork(null)

  useEffect(() => {
    if (visible && destructive) H.warning()
  }, [visible, destructive])

  function confirm() {
    const started = onConfirm()
    if (!started) return
    setWork(started)
    void started.finally(() => setWork((current) => (current === started ? null : current)))
  }
  const close = () => {
    if (!work) onClose()
  }
  return (
    <CenterDialog visible={visible} title={title} icon={icon} wide={wide} onClose={close}>
      {typeof message === 'string' ? <DialogText>{message}</DialogText> : message}
      <DialogActions
        cancelLabel={cancelLabel}
        confirmLabel={confirmLabel}
        destructive={destructive}
        disabled={confirmDisabled}
        busy={work !== null}
        onCancel={close}
        onConfirm={confirm}
      />
      {footnote}
    </CenterDialog>
  )
}
