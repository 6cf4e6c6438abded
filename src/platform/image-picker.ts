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
import { keyValue } from '@/platform/key-value'
import { takeInAll, UNREADABLE } from '@/platform/picked-picture'

/** Where the library lets the camera write, and where it copies what was chosen. */
const PICKED = `${files.cacheDirectory}ImagePicker/`

/** The names of what lay there before a pick, for as long as that lasts: earlier versions left photos of the record. */
const UNFINISHED_PICK = 'unfinished-pick'

// At any other quality the library encodes the picture itself, and doesn't notice a full disk.
const asStored = { mediaTypes: 'images', quality: 1 } as const

async function pick(picking: () => Promise<ImagePickerResult>, quality?: number) {
  const earlier = await files.list(PICKED)
  await keyValue.set(UNFINISHED_PICK, JSON.stringify(earlier))
  try {
    const { assets } = await picking()
    const picked = (assets ?? []).map(({ uri }) => uri)
    return await takeInAll(picked, quality)
  } catch (error) {
    const isUnreadable = /Failed to (read|write) a file/.test((error as Error).message)
    throw isUnreadable ? new Error(UNREADABLE, { cause: error }) : error
  } finally {
    // Also what the library had copied before it failed, and the empty file of a cancelled photo.
    for (const uri of await listPickedSince(earlier)) await files.remove(uri)
    await keyValue.remove(UNFINISHED_PICK)
  }
}

async function listPickedSince(earlier: readonly string[]) {
  const names = await files.list(PICKED)
  return names
    .filter((name) => !earlier.includes(name))
    .map((name) => PICKED + encodeURIComponent(name))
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
    const earlier = await keyValue.get(UNFINISHED_PICK)
    if (earlier === null) return []
    const found: string[] = []
    for (const uri of await listPickedSince(JSON.parse(earlier))) {
      // The file is there before the camera opens, and stays empty when the person cancels.
      if ((await files.info(uri))?.size) found.push(uri)
      else await files.remove(uri)
    }
    return found
  },
}
