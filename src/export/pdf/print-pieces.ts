import { PDFDocument, PDFName } from '@pdfme/pdf-lib'
import { cutIntoPieces } from '@/export/pdf/page-seams'
import { printer } from '@/platform/printer'
import type { PageSize } from '@/platform/printer.types'
import { waitAtMost } from '@/store/time-limit'

/** A slow phone needs half a minute for one piece. */
const PRINT_LIMIT_MS = 120_000

/** Prints a document of any length, one piece after the other. `assertWanted` throws once nobody waits for it. */
export async function printPieces(html: string, size: PageSize, assertWanted: () => void) {
  const printed: PDFDocument[] = []
  const orientation = size.width > size.height ? 'landscape' : 'portrait'
  for (const piece of cutIntoPieces(html, orientation)) {
    assertWanted()
    printed.push(await PDFDocument.load(await printPiece(piece, size)))
  }
  return printed
}

/**
 * Tries it once more where it fails, or where no answer comes: nothing holds the web view in which a phone prints, and
 * the system may clear it away.
 */
async function printPiece(html: string, size: PageSize) {
  const timeout = new Error('PRINT_TIMEOUT')
  const first = printer.toPdf(html, size)
  try {
    return await waitAtMost(PRINT_LIMIT_MS, first, timeout)
  } catch {
    // The first is as good if it comes late.
    const either = Promise.any([first, printer.toPdf(html, size)])
    return waitAtMost(PRINT_LIMIT_MS, either, timeout)
  }
}

/** Puts the pages of some documents into another one, from the given place on. */
export async function insertPages(
  document: PDFDocument,
  added: readonly PDFDocument[],
  place = document.getPageCount(),
) {
  let next = place
  for (const source of added) {
    // The screen answers between two pieces.
    await new Promise((resolve) => setTimeout(resolve))
    // Links would bring along the pages that they lead to.
    for (const { node } of source.getPages()) node.delete(PDFName.of('Annots'))
    // In one call: one by one, each page would bring its fonts again.
    const pages = await document.copyPages(source, source.getPageIndices())
    for (const page of pages) document.insertPage(next++, page)
  }
}
