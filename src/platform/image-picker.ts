import {
  getCameraPermissionsAsync,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
  UIImagePickerPreferredAssetRepresentationMode,
  type ImagePickerResult,
} from 'expo-image-picker'
import type { ImagePicker, PickedImage } from '@/platform/image-picker.types'

const readImages = ({ assets }: ImagePickerResult): PickedImage[] =>
  (assets ?? []).map(({ uri, width, height }) => ({ uri, width, height }))

export const imagePicker: ImagePicker = {
  cameraAvailable: true,
  readCameraPermission: getCameraPermissionsAsync,
  askCameraPermission: requestCameraPermissionsAsync,
  async takePhoto(quality) {
    const [photo] = readImages(await launchCameraAsync({ mediaTypes: 'images', quality }))
    return photo ?? null
  },
  async pickFromLibrary({ limit }) {
    const result = await launchImageLibraryAsync({
      mediaTypes: 'images',
      quality: 1,
      preferredAssetRepresentationMode: UIImagePickerPreferredAssetRepresentationMode.Current,
      allowsMultipleSelection: limit > 1,
      orderedSelection: true,
      selectionLimit: limit,
    })
    // Older pickers of the system let people choose more than they were told.
    return readImages(result).slice(0, limit)
  },
}
