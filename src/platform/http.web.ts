import { openStoredFile } from '@/platform/files.web'
import { httpOverXhr } from '@/platform/xhr'

export const http = httpOverXhr(async (parts) => {
  const form = new FormData()
  for (const part of parts) {
    if ('value' in part) {
      form.append(part.name, part.value)
      continue
    }
    const file = await openStoredFile(part.fileUri)
    if (!file) throw new Error('FILE_NOT_FOUND')
    form.append(part.name, file.slice(0, file.size, part.contentType), part.fileName)
  }
  return form
})
