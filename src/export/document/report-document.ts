import {
  buildLabMatrixDocument,
  buildMatrixSheets,
  buildPortraitMatrixSection,
  MATRIX_STYLE,
} from '@/export/document/lab-matrix'
import {
  MATRIX_KEY,
  renderExportSections,
  type RenderedExportSection,
} from '@/export/document/report-contents'
import { buildCover, buildReportHeader, REPORT_TITLE } from '@/export/document/report-cover'
import { buildMarkerStyle, PRINT_DIALOG_STYLE, REPORT_STYLE } from '@/export/document/report-style'
import type { ExportPayload } from '@/export/export-payload'
import { SEAM } from '@/export/pdf/page-seams'

export interface ExportArtifacts {
  /** Has one page in the place of the landscape ones. */
  portraitHtml: string
  /** Has the same results on portrait pages, for when the landscape ones can't be joined in. */
  readonly portraitFallbackHtml: string
  readonly landscapeHtml: string | null
  /** Where the landscape pages belong. */
  matrixAnchor: string | null
}

/** The report as a phone prints it: two documents, whose pages are joined afterwards. */
export function buildExportArtifacts(payload: ExportPayload): ExportArtifacts {
  const sections = renderExportSections(payload)
  const portraitHtml = buildPortraitExportHtml(payload, sections)
  const matrix = sections.find(({ key }) => key === MATRIX_KEY)
  return {
    portraitHtml,
    // Hardly ever needed, so it is made only then.
    get portraitFallbackHtml() {
      if (!matrix) return portraitHtml
      const cards = buildPortraitMatrixSection(payload, matrix.ordinal)
      return buildPortraitExportHtml(payload, sections, cards)
    },
    // With the rest, it would hold up the screen for too long.
    get landscapeHtml() {
      return matrix ? buildLabMatrixDocument(payload, matrix.ordinal) : null
    },
    matrixAnchor: matrix?.anchorId ?? null,
  }
}

export const buildExportHtml = (payload: ExportPayload) =>
  buildExportArtifacts(payload).portraitHtml

export const buildLabMatrixHtml = (payload: ExportPayload) =>
  buildExportArtifacts(payload).landscapeHtml

export const getLabMatrixSectionAnchorId = (payload: ExportPayload) =>
  buildExportArtifacts(payload).matrixAnchor

/** The report as a browser's print dialog takes it: one document, which numbers its own pages. */
export function buildPrintDialogHtml(payload: ExportPayload): string {
  const sections = renderExportSections(payload)
  const matrix = sections.find(({ key }) => key === MATRIX_KEY)
  const sheets = matrix && buildMatrixSheets(payload.organizedLabGroups ?? [], matrix.ordinal)
  return buildPortraitExportHtml(payload, sections, sheets, MATRIX_STYLE + PRINT_DIALOG_STYLE)
}

export function buildPortraitExportHtml(
  { generatedAt }: Pick<ExportPayload, 'generatedAt'>,
  sections: readonly RenderedExportSection[],
  matrixHtml?: string,
  furtherStyle = '',
): string {
  const bodies = sections.map(({ key, html }, index) =>
    openSection((key === MATRIX_KEY && matrixHtml) || html, index + 1),
  )
  // The first section stands below the header, on its page.
  if (bodies[0]?.startsWith(SEAM)) bodies[0] = bodies[0].slice(SEAM.length)
  return `<!doctype html><html lang="zh"><head><meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1"><title>${REPORT_TITLE}</title>
<style>${REPORT_STYLE}${buildMarkerStyle(sections.length)}${furtherStyle}</style></head><body>
${buildCover(generatedAt, sections)}
${buildReportHeader(generatedAt)}
${bodies.join('\n')}</body></html>`
}

/** Gives the first element of a section its anchor and its marker. */
function openSection(html: string, number: number) {
  return html.replace(
    /<section([^>]*)>/,
    (_, attributes: string) =>
      `<section id="report-section-${number}"${attributes}><i class="pdf-section-marker pdf-section-marker-${number}" aria-hidden="true"></i>`,
  )
}
