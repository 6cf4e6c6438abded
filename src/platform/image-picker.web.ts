import { files } from '@/platform/files'
import type { ImagePicker, PickedImage } from '@/platform/image-picker.types'
import { LOOSE_PICTURES } from '@/platform/loose-pictures'
import { takeInAll } from '@/platform/picked-picture'
import { random } from '@/platform/random'

// Only browsers of phones and tablets know this attribute: there it opens the camera.
const cameraAvailable = 'capture' in HTMLInputElement.prototype

function chooseFiles(attributes: Record<string, string>): Promise<File[]> {
  return new Promise((resolve) => {
    const input = document.createElement('input')
    Object.assign(input, { type: 'file', accept: 'image/*', hidden: true })
    for (const [name, value] of Object.entries(attributes)) input.setAttribute(name, value)
    const finish = () => {
      input.remove()
      resolve([...(input.files ?? [])])
    }
    input.addEventListener('change', finish)
    input.addEventListener('cancel', finish)
    document.body.append(input)
    input.click()
  })
}

async function keep(chosen: File[], quality?: number): Promise<PickedImage[]> {
  const sources: string[] = []
  for (const file of chosen) {
    const uri = LOOSE_PICTURES + random.uuid()
    await files.writeBytes(uri, new Uint8Array(await file.arrayBuffer()))
    sources.push(uri)
  }
  return takeInAll(sources, quality)
}

// The camera program that the browser opens asks for its permission itself.
const permission = async () => ({ granted: cameraAvailable, canAskAgain: false })

export const imagePicker: ImagePicker = {
  cameraAvailable,
  readCameraPermission: permission,
  askCameraPermission: permission,
  async takePhoto(quality) {
    if (!cameraAvailable) throw new Error('CAMERA_NOT_AVAILABLE')
    const [photo] = await keep(await chooseFiles({ capture: 'environment' }), quality)
    return photo ?? null
  },
  async pickFromLibrary({ limit }) {
    const chosen = await chooseFiles(limit > 1 ? { multiple: '' } : {})
    return keep(chosen.slice(0, limit))
  },
  findLostPhotos: async () => [],
}
