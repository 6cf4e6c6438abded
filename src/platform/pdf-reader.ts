import { File } from 'expo-file-system'
import { files } from '@/platform/files'
import { LOOSE_PICTURES } from '@/platform/loose-pictures'
import type { PdfReader } from '@/platform/pdf-reader.types'
import { shareSheet } from '@/platform/share-sheet'

const mimeType = 'application/pdf'

export const pdfReader: PdfReader = {
  async open(uri, title) {
    const file = new File(uri)
    if (await file.canPreview({ mimeType })) return file.preview({ mimeType, title })
    // Whoever receives the file sees its name.
    const name =
      title
        .replace(/[/\\:*?"<>|\s]+/g, ' ')
        .trim()
        .slice(0, 60) || 'PDF'
    const copy = `${LOOSE_PICTURES}${encodeURIComponent(`${name}.pdf`)}`
    await files.copy(uri, copy)
    await shareSheet.sharePdf(copy, title)
  },
}
