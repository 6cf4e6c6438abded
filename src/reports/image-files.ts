import { files } from '@/platform/files'
import { idInFileName } from '@/reports/service-ids'

const extensions = ['jpg', 'jpeg', 'png', 'webp', 'heic', 'heif']

/** The ending of an image's address as it is written there; "jpg" for one that tells none. */
export function imageExtension(address: string): string {
  const ending = /\.(\w+)$/.exec(address)?.[1] ?? ''
  return extensions.includes(ending.toLowerCase()) ? ending : 'jpg'
}

export async function holdsFile(uri: string): Promise<boolean> {
  return Boolean((await files.info(uri))?.size)
}

/** Where the images of saved lab reports stay, those of all accounts together. */
export const REPORT_IMAGES = `${files.documentDirectory}lab-reports/`

export function reportImageUri(reportId: string, extension: string): string {
  const name = `${idInFileName(reportId)}.${extension.toLowerCase()}`
  return REPORT_IMAGES + encodeURIComponent(name)
}

export async function findArchivedImageForReport(reportId: string): Promise<string | null> {
  for (const extension of extensions) {
    const uri = reportImageUri(reportId, extension)
    if (await holdsFile(uri)) return uri
  }
  return null
}
