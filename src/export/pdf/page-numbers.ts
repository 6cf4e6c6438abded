import { type PDFDocument, type PDFPage, rgb, StandardFonts } from '@pdfme/pdf-lib'
import type { PdfMarkerPosition, PdfMarkers } from '@/export/pdf/find-markers'
import { workInSlices } from '@/store/work-in-slices'

const size = 9
const colour = rgb(90 / 255, 105 / 255, 100 / 255)
const inContents = 0.9
const quiet = 0.78

const footerInset = 40
const footerBaseline = 18

export const formatPdfPageNumber = (page: number, count: number) => `${page} / ${count}`
export const formatTocPageNumber = (page: number) => String(page)

/** Numbers the pages, and writes where each section and each visit begins beside its line in the lists. */
export async function addPageNumbersToPdf(document: PDFDocument, markers: PdfMarkers) {
  const font = await document.embedFont(StandardFonts.Helvetica)
  const pages = document.getPages()
  const numberOf = new Map(pages.map((page, index) => [page, index + 1]))

  /** Writes a text that ends at `right`. */
  function write(page: PDFPage, text: string, right: number, y: number, opacity: number) {
    const x = right - font.widthOfTextAtSize(text, size)
    page.drawText(text, { x, y, font, size, color: colour, opacity })
  }

  function writeStarts(
    lines: ReadonlyMap<number, PdfMarkerPosition>,
    starts: ReadonlyMap<number, PdfMarkerPosition>,
    opacity: number,
  ) {
    for (const [index, { page, x, y, height }] of lines) {
      const start = starts.get(index)
      if (!start) continue
      const text = formatTocPageNumber(numberOf.get(start.page)!)
      write(page, text, x, y + (height - size) / 2 + 1, opacity)
    }
  }

  for (const ofKind of Object.values(markers)) ofKind.forEach(hide)
  writeStarts(markers.toc, markers.section, inContents)
  writeStarts(markers['visit-line'], markers.visit, quiet)
  await workInSlices(pages, (page) => {
    const text = formatPdfPageNumber(numberOf.get(page)!, pages.length)
    write(page, text, page.getWidth() - footerInset, footerBaseline, quiet)
  })
}

function hide({ page, x, y, width, height }: PdfMarkerPosition) {
  if (width <= 0 || height <= 0) return
  page.drawRectangle({
    x: x - 0.5,
    y: y - 0.5,
    width: width + 1,
    height: height + 1,
    color: rgb(1, 1, 1),
  })
}
