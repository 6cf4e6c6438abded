export interface PickedImage {
  /** A local file. */
  uri: string
  width: number
  height: number
}

export interface CameraPermission {
  granted: boolean
  /** False when only the system settings can still change the answer. */
  canAskAgain: boolean
}

export interface ImagePicker {
  readCameraPermission(): Promise<CameraPermission>
  askCameraPermission(): Promise<CameraPermission>
  /** One photo at a JPEG quality from 0 to 1, or null when the person cancelled. */
  takePhoto(quality: number): Promise<PickedImage | null>
  /** Images as they are stored, in the order they were chosen; none when the person cancelled. */
  pickFromLibrary(options: { limit: number }): Promise<PickedImage[]>
}
