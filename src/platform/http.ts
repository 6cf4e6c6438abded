import { files } from '@/platform/files'
import type { FormPart } from '@/platform/http.types'
import { httpOverXhr } from '@/platform/xhr'

async function buildForm(parts: readonly FormPart[]): Promise<FormData> {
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
}

// Without this the phone keeps the answers as files, and they outlast the account that they were for.
export const http = httpOverXhr(buildForm, { 'Cache-Control': 'no-store' })
