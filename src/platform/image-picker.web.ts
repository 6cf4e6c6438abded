import { files } from '@/platform/files'
import type { ImagePicker, PickedImage } from '@/platform/image-picker.types'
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

async function measure(file: File): Promise<{ width: number; height: number }> {
  const image = new Image()
  image.src = URL.createObjectURL(file)
  try {
    await image.decode()
  } catch (cause) {
    throw new Error('Failed to read picked image', { cause })
  } finally {
    URL.revokeObjectURL(image.src)
  }
  return { width: image.naturalWidth, height: image.naturalHeight }
}

async function keep(file: File): Promise<PickedImage> {
  const size = await measure(file)
  const extension = /\.[a-z0-9]{1,8}$/i.exec(file.name)?.[0].toLowerCase() ?? '.jpg'
  const uri = `${files.cacheDirectory}picked-images/${random.uuid()}${extension}`
  await files.writeBytes(uri, new Uint8Array(await file.arrayBuffer()))
  return { uri, ...size }
}

// The camera program that the browser opens asks for its permission itself.
const permission = async () => ({ granted: cameraAvailable, canAskAgain: false })

export const imagePicker: ImagePicker = {
  cameraAvailable,
  readCameraPermission: permission,
  askCameraPermission: permission,
  async takePhoto() {
    if (!cameraAvailable) throw new Error('CAMERA_NOT_AVAILABLE')
    const [photo] = await chooseFiles({ capture: 'environment' })
    return photo ? keep(photo) : null
  },
  async pickFromLibrary({ limit }) {
    const chosen = await chooseFiles(limit > 1 ? { multiple: '' } : {})
    return Promise.all(chosen.slice(0, limit).map(keep))
  },
}
