import type { Picture } from '@/platform/pictures.types'

/**
 * Always a JPEG or a PNG, named so, and without the notes that cameras put into their files. Whoever asked for it
 * moves or removes it; what still lies there at the next start goes.
 */
export interface PickedImage extends Picture {
  /** When it was taken, as its notes told: UTC, ISO 8601. */
  takenAt: string | null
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
  /** Images with their pixels as they are stored, in the order they were chosen; none when the person cancelled. */
  pickFromLibrary(options: { limit: number }): Promise<PickedImage[]>
  /**
   * Photos of an earlier run that ended while the camera was open, as the camera has written them. Whoever
   * asks moves or removes them. Not to be called while the camera may be open.
   */
  findLostPhotos(): Promise<string[]>
}
