import { PDFDocument } from '@pdfme/pdf-lib'
import { expect, test } from 'vitest'
import { normalizePersonalInfo } from '@/account/personal-info'
import { renderExportSections } from '@/export/document/report-contents'
import { buildExportArtifacts, buildPrintDialogHtml } from '@/export/document/report-document'
import type { ExportPayload } from '@/export/export-payload'
import { emptyPayload, makeExportGroup, makeExportPoint } from '@/export/export.fixture'
import { findPdfMarkers } from '@/export/pdf/find-markers'
import { replacePdfPlaceholderWithLandscape } from '@/export/pdf/landscape-splice'
import { A4_LANDSCAPE, A4_PORTRAIT } from '@/export/pdf/marker-colours'
import { printer } from '@/platform/printer'
import { openBrowser } from '../../../scripts/browser.ts'

const group = makeExportGroup('白细胞', [makeExportPoint()])
const full: ExportPayload = {
  ...emptyPayload,
  personalInfo: normalizePersonalInfo({ age: '34' }),
  summary: '好转',
  organizedLabGroups: [group],
  personalRecordGroups: [group],
}

test('sections are numbered without gaps', () => {
  const sections = renderExportSections(full)
  expect(sections.map(({ ordinal, key, anchorId }) => `${ordinal} ${key} ${anchorId}`)).toEqual([
    '一 personal report-section-1',
    '二 summary report-section-2',
    '三 lab-matrix report-section-3',
    '四 visit-packets report-section-4',
    '五 personal-records report-section-5',
  ])
  expect(buildExportArtifacts(full)).toMatchObject({ matrixAnchor: 'report-section-3' })
})

test('without the matrix there are no landscape pages', () => {
  const artifacts = buildExportArtifacts({ ...full, includeLabMatrix: false })
  expect(artifacts).toMatchObject({ landscapeHtml: null, matrixAnchor: null })
  expect(artifacts.portraitFallbackHtml).toBe(artifacts.portraitHtml)
})

const widthsOf = (document: PDFDocument) =>
  document.getPages().map((page) => Math.round(page.getWidth()))

test('on a phone each section is found on its page, and no page is empty', async () => {
  const { portraitHtml, portraitFallbackHtml, landscapeHtml, matrixAnchor } =
    buildExportArtifacts(full)
  const pdf = await replacePdfPlaceholderWithLandscape(
    await printer.toPdf(portraitHtml, A4_PORTRAIT),
    await printer.toPdf(landscapeHtml!, A4_LANDSCAPE),
    matrixAnchor!,
  )
  const document = await PDFDocument.load(pdf)
  const pagesOf = ({ section }: ReturnType<typeof findPdfMarkers>) =>
    [...section].sort(([a], [b]) => a - b).map(([, { pageIndex }]) => pageIndex + 1)
  // The cover, what is short, the matrix, the index of the visits, and the only visit.
  expect(widthsOf(document)).toEqual([595, 595, 842, 595, 595])
  expect(pagesOf(findPdfMarkers(document))).toEqual([2, 2, 3, 4, 5])
  expect(findPdfMarkers(document).toc.size).toBe(5)

  const fallback = await PDFDocument.load(await printer.toPdf(portraitFallbackHtml, A4_PORTRAIT))
  expect(pagesOf(findPdfMarkers(fallback))).toEqual([2, 2, 2, 3, 4])
})

test.each([
  ['the matrix between others', full, [595, 595, 842, 595, 595]],
  ['the matrix first', { ...full, personalInfo: null, summary: null }, [595, 842, 595, 595]],
])('a print dialog gets one document with %s', async (_, payload, widths) => {
  const browser = await openBrowser()
  try {
    const page = await browser.newPage({ javaScriptEnabled: false })
    await page.setContent(buildPrintDialogHtml(payload))
    const document = await PDFDocument.load(await page.pdf({ preferCSSPageSize: true }))
    expect(widthsOf(document)).toEqual(widths)
  } finally {
    await browser.close()
  }
})
