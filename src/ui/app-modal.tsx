import { Modal } from 'react-native'
import { type AppModalProps, useOpenModal } from '@/ui/use-open-modal'

/** Every modal of the app goes through here. */
export function AppModal(props: AppModalProps) {
  return <Modal {...props} visible={useOpenModal(props)} />
}
