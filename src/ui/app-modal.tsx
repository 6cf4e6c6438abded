import { Modal, type ModalProps } from 'react-native'

/** Every modal of the app goes through here. */
export function AppModal(props: ModalProps) {
  return <Modal {...props} />
}
