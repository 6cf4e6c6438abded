import { files } from '@/platform/files'
import type { PdfReader } from '@/platform/pdf-reader.types'

/** The files that were opened, oldest first. */
export const openedPdfs: string[] = []

export const pdfReader: PdfReader = {
  async open(uri) {
    if (!(await files.info(uri))) throw new Error('PDF_NOT_FOUND')
    openedPdfs.push(uri)
  },
}
