import { PDFDocument } from '@pdfme/pdf-lib'
import { REPORT_TITLE } from '@/export/document/report-cover'
import type { ExportArtifacts } from '@/export/document/report-document'
import { findPdfMarkers } from '@/export/pdf/find-markers'
import { replacePdfPlaceholderWithLandscape } from '@/export/pdf/landscape-splice'
import { A4_LANDSCAPE, A4_PORTRAIT } from '@/export/pdf/marker-colours'
import { addPageNumbersToPdf } from '@/export/pdf/page-numbers'
import { insertPages, printPieces } from '@/export/pdf/print-pieces'

/**
 * Prints the report's documents and joins them to one with numbered pages, in steps between which the screen can
 * answer. `assertWanted` throws once nobody waits for the report.
 */
export async function printReport(
  artifacts: ExportArtifacts,
  assertWanted = () => {},
): Promise<Uint8Array> {
  const pages = await printPieces(artifacts.portraitHtml, A4_PORTRAIT, assertWanted)
  let report = await joinPieces(pages)
  const { landscapeHtml, matrixAnchor } = artifacts
  if (landscapeHtml && matrixAnchor) {
    try {
      const sheets = await printPieces(landscapeHtml, A4_LANDSCAPE, assertWanted)
      await replacePdfPlaceholderWithLandscape(
        report.document,
        sheets,
        matrixAnchor,
        report.markers,
      )
    } catch {
      assertWanted()
      // Narrower, but with the same results.
      const pieces = await printPieces(artifacts.portraitFallbackHtml, A4_PORTRAIT, assertWanted)
      report = await joinPieces(pieces)
    }
  }
  await addPageNumbersToPdf(report.document, report.markers)
  // Packed together, the objects would be written without a pause.
  return report.document.save({ useObjectStreams: false, updateFieldAppearances: false })
}

async function joinPieces(pieces: readonly PDFDocument[]) {
  const document = await PDFDocument.create()
  document.setTitle(REPORT_TITLE)
  await insertPages(document, pieces)
  return { document, markers: await findPdfMarkers(document) }
}
