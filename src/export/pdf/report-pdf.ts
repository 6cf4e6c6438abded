import type { ExportArtifacts } from '@/export/document/report-document'
import { replacePdfPlaceholderWithLandscape } from '@/export/pdf/landscape-splice'
import { A4_LANDSCAPE, A4_PORTRAIT } from '@/export/pdf/marker-colours'
import { addPageNumbersToPdf } from '@/export/pdf/page-numbers'
import { printer } from '@/platform/printer'

/** Prints the report's documents and joins them to one with numbered pages. */
export async function printReport(artifacts: ExportArtifacts): Promise<Uint8Array> {
  const portrait = await printer.toPdf(artifacts.portraitHtml, A4_PORTRAIT)
  return addPageNumbersToPdf(await joinMatrix(portrait, artifacts))
}

async function joinMatrix(portrait: Uint8Array, artifacts: ExportArtifacts) {
  const { landscapeHtml, matrixAnchor } = artifacts
  if (!landscapeHtml || !matrixAnchor) return portrait
  try {
    const sheets = await printer.toPdf(landscapeHtml, A4_LANDSCAPE)
    return await replacePdfPlaceholderWithLandscape(portrait, sheets, matrixAnchor)
  } catch {
    // Narrower, but with the same results.
    return printer.toPdf(artifacts.portraitFallbackHtml, A4_PORTRAIT)
  }
}
