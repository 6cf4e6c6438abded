import {
  getCameraPermissionsAsync,
  getMediaLibraryPermissionsAsync,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
  requestMediaLibraryPermissionsAsync,
  type ImagePickerResult,
} from 'expo-image-picker'
import { Platform } from 'react-native'
import { files } from '@/platform/files'
import type { CameraPermission, ImagePicker } from '@/platform/image-picker.types'
import { takeInAll, UNREADABLE } from '@/platform/picked-picture'

/** Where the library lets the camera write, and where it copies what was chosen. */
const PICKED = `${files.cacheDirectory}ImagePicker/`

// At any other quality the library encodes the picture itself, and doesn't notice a full disk.
const asStored = { mediaTypes: 'images', quality: 1 } as const

/** When the library fails, what it had copied until then stays, and would look like lost photos at the next start. */
async function pick(picking: () => Promise<ImagePickerResult>, quality?: number) {
  const earlier = await files.list(PICKED)
  const { assets } = await picking().catch(async (cause: Error) => {
    for (const name of await files.list(PICKED))
      if (!earlier.includes(name)) await files.remove(PICKED + encodeURIComponent(name))
    const isUnreadable = /Failed to (read|write) a file/.test(cause.message)
    throw isUnreadable ? new Error(UNREADABLE, { cause }) : cause
  })
  return takeInAll(
    (assets ?? []).map(({ uri }) => uri),
    quality,
  )
}

/** Up to Android 9 the library opens the camera only for those who may also write to the shared storage. */
async function withStorage(
  camera: () => Promise<CameraPermission>,
  storage: (writeOnly: boolean) => Promise<CameraPermission>,
) {
  const permission = await camera()
  return permission.granted && Number(Platform.Version) < 29 ? storage(true) : permission
}

export const imagePicker: ImagePicker = {
  cameraAvailable: true,
  readCameraPermission: () =>
    withStorage(getCameraPermissionsAsync, getMediaLibraryPermissionsAsync),
  askCameraPermission: () =>
    withStorage(requestCameraPermissionsAsync, requestMediaLibraryPermissionsAsync),
  async takePhoto(quality) {
    const [photo] = await pick(() => launchCameraAsync(asStored), quality)
    return photo ?? null
  },
  pickFromLibrary: ({ limit }) =>
    pick(() =>
      launchImageLibraryAsync({
        ...asStored,
        allowsMultipleSelection: limit > 1,
        orderedSelection: true,
        selectionLimit: limit,
      }),
    ),
  // The library has a way to ask for them, but it forgets them when the app ends without being told.
  async findLostPhotos() {
    const found: string[] = []
    for (const name of await files.list(PICKED)) {
      const uri = PICKED + encodeURIComponent(name)
      // The file is there before the camera opens, and stays empty when the person cancels.
      if ((await files.info(uri))?.size) found.push(uri)
      else await files.remove(uri)
    }
    return found
  },
}
