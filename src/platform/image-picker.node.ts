import type { CameraPermission, ImagePicker, PickedImage } from '@/platform/image-picker.types'

/** What the person and the system will answer, and what has been asked of them. A test writes to it. */
export const pickerAnswers = {
  permission: { granted: true, canAskAgain: true } as CameraPermission,
  /** The permission after the next question; without one it stays what it is. */
  permissionOnceAsked: null as CameraPermission | null,
  photo: null as PickedImage | null,
  library: [] as PickedImage[],
  lostPhotos: [] as string[],
  asked: [] as string[],
}

export const imagePicker: ImagePicker = {
  cameraAvailable: true,
  readCameraPermission: async () => pickerAnswers.permission,
  async askCameraPermission() {
    pickerAnswers.asked.push('permission')
    pickerAnswers.permission = pickerAnswers.permissionOnceAsked ?? pickerAnswers.permission
    return pickerAnswers.permission
  },
  async takePhoto(quality) {
    pickerAnswers.asked.push(`photo at ${quality}`)
    return pickerAnswers.photo
  },
  async pickFromLibrary({ limit }) {
    pickerAnswers.asked.push(`library up to ${limit}`)
    return pickerAnswers.library.slice(0, limit)
  },
  findLostPhotos: async () => pickerAnswers.lostPhotos.splice(0),
}
