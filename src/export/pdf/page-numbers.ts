import {
  PDFArray,
  PDFDict,
  PDFDocument,
  PDFName,
  PDFNumber,
  type PDFPage,
  rgb,
  StandardFonts,
} from '@pdfme/pdf-lib'
import { findPdfMarkers } from '@/export/pdf/find-markers'

const size = 9
const colour = rgb(90 / 255, 105 / 255, 100 / 255)
const inContents = 0.9
const quiet = 0.78

const footerInset = 40
const footerBaseline = 18
const linkInset = 10

const SECTION = 'report-section-'
const PACKET = 'visit-packet-'

export const formatPdfPageNumber = (page: number, count: number) => `${page} / ${count}`
export const formatTocPageNumber = (page: number) => String(page)

/**
 * Numbers the pages, writes where each section begins into the contents, and where each visit begins beside its
 * link. On paper a link leads nowhere, so the links themselves go.
 */
export async function addPageNumbersToPdf(pdf: Uint8Array): Promise<Uint8Array> {
  const document = await PDFDocument.load(pdf)
  const font = await document.embedFont(StandardFonts.Helvetica)
  const pages = document.getPages()
  const { section: sections, toc: contents } = findPdfMarkers(document)

  /** Writes a text that ends at `right`. */
  function write(page: PDFPage, text: string, right: number, y: number, opacity: number) {
    const x = right - font.widthOfTextAtSize(text, size)
    page.drawText(text, { x, y, font, size, color: colour, opacity })
  }
  const middle = (y: number, height: number) => y + (height - size) / 2 + 1

  for (const { pageIndex, x, y, width, height } of [...sections.values(), ...contents.values()]) {
    if (width <= 0 || height <= 0) continue
    pages[pageIndex]!.drawRectangle({
      x: x - 0.5,
      y: y - 0.5,
      width: width + 1,
      height: height + 1,
      color: rgb(1, 1, 1),
    })
  }

  const numbered = new Set<string>()
  for (const [section, { pageIndex, x, y, height }] of contents) {
    const start = sections.get(section)
    if (!start) continue
    const text = formatTocPageNumber(start.pageIndex + 1)
    write(pages[pageIndex]!, text, x, middle(y, height), inContents)
    numbered.add(SECTION + section)
  }

  const numberOf = new Map(pages.map(({ ref }, index) => [ref as unknown, index + 1]))
  const destinations = document.catalog.lookupMaybe(PDFName.of('Dests'), PDFDict)
  for (const page of pages) {
    for (const { name, right, bottom, top } of readLinks(page)) {
      if (numbered.has(name) || !(name.startsWith(SECTION) || name.startsWith(PACKET))) continue
      const target = destinations?.lookupMaybe(PDFName.of(name), PDFArray)?.get(0)
      const number = numberOf.get(target)
      if (number === undefined) continue
      write(
        page,
        formatTocPageNumber(number),
        right - linkInset,
        middle(bottom, top - bottom),
        quiet,
      )
    }
  }
  document.catalog.delete(PDFName.of('Dests'))

  pages.forEach((page, index) => {
    const text = formatPdfPageNumber(index + 1, pages.length)
    write(page, text, page.getWidth() - footerInset, footerBaseline, quiet)
    // Last, since writing on a page gives it an empty list of links.
    page.node.delete(PDFName.of('Annots'))
  })
  return document.save()
}

function readLinks(page: PDFPage) {
  const annotations = page.node.Annots()?.asArray() ?? []
  return annotations.flatMap((entry) => {
    const annotation = page.doc.context.lookup(entry)
    if (!(annotation instanceof PDFDict)) return []
    const destination = annotation.lookup(PDFName.of('Dest'))
    const area = annotation.lookup(PDFName.of('Rect'))
    if (!(destination instanceof PDFName && area instanceof PDFArray)) return []
    const edges = area.asArray().map((edge) => (edge instanceof PDFNumber ? edge.asNumber() : NaN))
    const [left = NaN, bottom = NaN, right = NaN, top = NaN] = edges
    if (![left, bottom, right, top].every(Number.isFinite)) return []
    return [{ name: destination.decodeText(), right, bottom, top }]
  })
}
