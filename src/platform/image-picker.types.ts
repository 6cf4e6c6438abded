export interface PickedImage {
  /** A local file in the cache directory. */
  uri: string
  width: number
  height: number
}

export interface CameraPermission {
  granted: boolean
  /** False when only the system settings can still change the answer. */
  canAskAgain: boolean
}

/** What is picked but cannot be read fails with "Failed to read picked image" in the error's text. */
export interface ImagePicker {
  /** False in a computer's browser: `takePhoto` then fails, and no permission helps. */
  readonly cameraAvailable: boolean
  readCameraPermission(): Promise<CameraPermission>
  askCameraPermission(): Promise<CameraPermission>
  /** One photo at a JPEG quality from 0 to 1, or null when the person cancelled. */
  takePhoto(quality: number): Promise<PickedImage | null>
  /** Images as they are stored, in the order they were chosen; none when the person cancelled. */
  pickFromLibrary(options: { limit: number }): Promise<PickedImage[]>
}
