import type { PDFDocument } from '@pdfme/pdf-lib'
import type { PdfMarkers } from '@/export/pdf/find-markers'
import { insertPages } from '@/export/pdf/print-pieces'

/**
 * Puts all landscape pages in place of the one on which the section of the anchor stands. The section is found on the
 * first of them from then on.
 */
export async function replacePdfPlaceholderWithLandscape(
  document: PDFDocument,
  landscape: readonly PDFDocument[],
  anchorId: string,
  { section: sections }: PdfMarkers,
): Promise<void> {
  const section = Number(anchorId.replace('report-section-', ''))
  const marker = sections.get(section)
  if (!marker) throw new Error('EXPORT_MATRIX_DESTINATION_MISSING')
  const placeholder = document.getPages().indexOf(marker.page)
  if (placeholder < 0) throw new Error('EXPORT_MATRIX_PAGE_MISSING')
  if (landscape.every((sheets) => sheets.getPageCount() === 0))
    throw new Error('EXPORT_MATRIX_EMPTY')

  document.removePage(placeholder)
  await insertPages(document, landscape, placeholder)
  sections.set(section, { page: document.getPage(placeholder), x: 0, y: 0, width: 0, height: 0 })
}
