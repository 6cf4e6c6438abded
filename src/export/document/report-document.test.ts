/*
 * Tests the whole report, from the numbering of sections to real PDFs. Page widths stand for the
 * layout: 595 is a portrait A4 page, 841 or 842 a landscape one, so a list of widths shows where
 * the matrix landed and whether a page is missing or too many. One route joins two printed
 * documents as on a phone, the other prints a single document in a browser.
 */
import { PDFDocument } from '@pdfme/pdf-lib'
import { expect, test } from 'vitest'
import { normalizePersonalInfo } from '@/account/personal-info'
import { renderExportSections } from '@/export/document/report-contents'
import { buildExportArtifacts, buildPrintDialogHtml } from '@/export/document/report-document'
import type { ExportPayload } from '@/export/export-payload'
import { emptyPayload, makeExportGroup, makeExportPoint } from '@/export/export.fixture'
import { findPdfMarkers } from '@/export/pdf/find-markers'
import { A4_PORTRAIT } from '@/export/pdf/marker-colours'
import { printReport } from '@/export/pdf/report-pdf'
import { printer } from '@/platform/printer'
import { openBrowser } from '../../../scripts/browser.ts'

/**
 * The same group serves as matrix and as personal records, so one point is enough to fill several
 * sections.
 */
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
  // The matrix is the third section with content, so its anchor ends in 3.
  expect(buildExportArtifacts(full)).toMatchObject({ matrixAnchor: 'report-section-3' })
})

test('without the matrix there are no landscape pages', () => {
  const artifacts = buildExportArtifacts({ ...full, includeLabMatrix: false })
  expect(artifacts).toMatchObject({ landscapeHtml: null, matrixAnchor: null })
  // With no matrix to replace, the fallback is the very same text and not a second rendering.
  expect(artifacts.portraitFallbackHtml).toBe(artifacts.portraitHtml)
})

/**
 * Rounded, because A4 is not a whole number of points wide.
 */
const widthsOf = (document: PDFDocument) =>
  document.getPages().map((page) => Math.round(page.getWidth()))

test('on a phone each section is found on its page, and no page is empty', async () => {
  const artifacts = buildExportArtifacts(full)
  const document = await PDFDocument.load(await printReport(artifacts))
  // The cover, what is short, the matrix, the index of the visits, and the only visit.
  expect(widthsOf(document)).toEqual([595, 595, 841, 595, 595])

  const { portraitHtml, portraitFallbackHtml } = artifacts
  // Lists the pages, counted from 1, on which the sections start, followed by those of the visits.
  const findStarts = async (html: string) => {
    const printed = await PDFDocument.load(await printer.toPdf(html, A4_PORTRAIT))
    const { section, toc, visit } = await findPdfMarkers(printed)
    // One marker in the contents for each of the five sections.
    expect(toc.size).toBe(5)
    return [...section, ...visit].map(([, { page }]) => printed.getPages().indexOf(page) + 1)
  }
  // Five sections and then the visit. The placeholder has page 3 to itself, and the personal
  // records start on the page of the visit.
  expect(await findStarts(portraitHtml)).toEqual([2, 2, 3, 4, 5, 5])
  // The cards need no page of their own: they join the two short sections on page 2, and all that
  // follows moves up by one.
  expect(await findStarts(portraitFallbackHtml)).toEqual([2, 2, 2, 3, 4, 4])
})

test('what is longer than a page begins below its heading', async () => {
  // 17 characters repeated 220 times make 3740, too many for one page.
  const worded = { chartable: false, resultRaw: '见肾小球十二个，系膜细胞轻度增生。'.repeat(220) }
  const groups = [makeExportGroup('肾活检', [makeExportPoint(worded)])]
  const payload = { ...emptyPayload, organizedLabGroups: groups }
  const document = await PDFDocument.load(await printReport(buildExportArtifacts(payload)))
  // The cover, two pages in the matrix, the index of the visits, and two for the visit.
  expect(widthsOf(document)).toEqual([595, 841, 841, 595, 595, 595])
})

// In the second case nothing stands before the matrix, so its sheet must follow the cover
// directly, without an empty portrait page between them.
test.each([
  ['the matrix between others', full, [595, 595, 842, 595, 595]],
  ['the matrix first', { ...full, personalInfo: null, summary: null }, [595, 842, 595, 595]],
])('a print dialog gets one document with %s', async (_, payload, widths) => {
  const browser = await openBrowser()
  try {
    // Scripts are off, so the document has to come out right by markup and style alone.
    const page = await browser.newPage({ javaScriptEnabled: false })
    await page.setContent(buildPrintDialogHtml(payload))
    // Takes the page sizes from the style of the document; without this, one paper size would hold
    // for all pages and the widths could not differ.
    const document = await PDFDocument.load(await page.pdf({ preferCSSPageSize: true }))
    expect(widthsOf(document)).toEqual(widths)
  } finally {
    // Runs after a failed expectation too, so no browser is left open.
    await browser.close()
  }
})
