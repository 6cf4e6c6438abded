import { files } from '@/platform/files'
import { httpOverXhr } from '@/platform/xhr'

export const http = httpOverXhr(async (parts) => {
  const form = new FormData()
  for (const part of parts) {
    if ('value' in part) {
      form.append(part.name, part.value)
      continue
    }
    // Sending a missing file would look like a network that is down.
    if (!(await files.info(part.fileUri))) throw new Error('FILE_NOT_FOUND')
    // React Native reads the file itself while it sends; the browser's types don't know this form.
    const file = { uri: part.fileUri, name: part.fileName, type: part.contentType }
    form.append(part.name, file as unknown as Blob)
  }
  return form
})
