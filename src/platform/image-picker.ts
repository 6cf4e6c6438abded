import {
  getCameraPermissionsAsync,
  getMediaLibraryPermissionsAsync,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
  requestMediaLibraryPermissionsAsync,
  UIImagePickerPreferredAssetRepresentationMode,
  type ImagePickerResult,
} from 'expo-image-picker'
import { Platform } from 'react-native'
import { files } from '@/platform/files'
import type { CameraPermission, ImagePicker, PickedImage } from '@/platform/image-picker.types'
import { takeIn } from '@/platform/picked-picture'

/** Where the library lets the camera write, and where it copies what was chosen. */
const PICKED = `${files.cacheDirectory}ImagePicker/`

// At any other quality the library encodes the picture itself, and doesn't notice a full disk.
const asStored = { mediaTypes: 'images', quality: 1 } as const

async function takeInAll(
  { assets }: ImagePickerResult,
  { limit, quality }: { limit: number; quality?: number },
) {
  // Older pickers of the system let people choose more than they were told.
  const sources = (assets ?? []).map(({ uri }) => uri)
  const images: PickedImage[] = []
  try {
    // Only one at a time: each may need much memory.
    for (const source of sources.slice(0, limit)) images.push(await takeIn(source, quality))
    return images
  } finally {
    for (const source of sources) await files.remove(source)
  }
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
    const [photo] = await takeInAll(await launchCameraAsync(asStored), { limit: 1, quality })
    return photo ?? null
  },
  async pickFromLibrary({ limit }) {
    const result = await launchImageLibraryAsync({
      ...asStored,
      preferredAssetRepresentationMode: UIImagePickerPreferredAssetRepresentationMode.Current,
      allowsMultipleSelection: limit > 1,
      orderedSelection: true,
      selectionLimit: limit,
    })
    return takeInAll(result, { limit })
  },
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
