import { PDFArray, PDFDict, PDFDocument, PDFName, PDFRef, rgb } from '@pdfme/pdf-lib'
import { findPdfMarkers } from '@/export/pdf/find-markers'
import { pdfMarkerColor } from '@/export/pdf/marker-colours'

/** Puts all pages of the landscape document in place of the page on which the anchor stands. */
export async function replacePdfPlaceholderWithLandscape(
  portraitPdf: Uint8Array,
  landscapePdf: Uint8Array,
  anchorId: string,
): Promise<Uint8Array> {
  const document = await PDFDocument.load(portraitPdf)
  const destination = document.catalog
    .lookupMaybe(PDFName.of('Dests'), PDFDict)
    ?.lookupMaybe(PDFName.of(anchorId), PDFArray)
  const section = Number(anchorId.replace('report-section-', ''))
  const marker = findPdfMarkers(document).section.get(section)
  if (!destination && !marker) throw new Error('EXPORT_MATRIX_DESTINATION_MISSING')

  const placeholder = destination
    ? document.getPages().findIndex(({ ref }) => ref === destination.get(0))
    : marker!.pageIndex
  if (placeholder < 0) throw new Error('EXPORT_MATRIX_PAGE_MISSING')

  const landscape = await PDFDocument.load(landscapePdf)
  if (landscape.getPageCount() === 0) throw new Error('EXPORT_MATRIX_EMPTY')
  // In one call: one by one, each page would bring its fonts again.
  const pages = await document.copyPages(landscape, landscape.getPageIndices())
  document.removePage(placeholder)
  pages.forEach((page, index) => document.insertPage(placeholder + index, page))

  const first = pages[0]!
  destination?.set(0, first.ref satisfies PDFRef)
  if (Number.isInteger(section)) {
    // The placeholder's marker went with it. This one lies beyond the edge of the paper.
    first.drawRectangle({
      x: -2,
      y: first.getHeight() + 1,
      width: 0.5,
      height: 0.5,
      color: rgb(...pdfMarkerColor('section', section)),
    })
  }
  return document.save()
}
