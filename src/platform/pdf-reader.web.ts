import { openStoredFile } from '@/platform/files.web'
import type { PdfReader } from '@/platform/pdf-reader.types'

export const pdfReader: PdfReader = {
  async open(uri) {
    const file = await openStoredFile(uri)
    if (!file) throw new Error('PDF_NOT_FOUND')
    // Whatever the file really holds, the browser must not run it as a page of this app.
    const address = URL.createObjectURL(new Blob([file], { type: 'application/pdf' }))
    const page = window.open(address, '_blank')
    if (!page) throw new Error('PDF_PAGE_REFUSED')
    page.opener = null
  },
}
