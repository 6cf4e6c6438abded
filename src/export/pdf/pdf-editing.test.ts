import {
  decodePDFRawStream,
  PDFArray,
  PDFDocument,
  type PDFPage,
  PDFRawStream,
} from '@pdfme/pdf-lib'
import { afterEach, expect, test, vi } from 'vitest'
import { findPdfMarkers } from '@/export/pdf/find-markers'
import {
  A4_LANDSCAPE,
  A4_PORTRAIT,
  pdfMarkerCssColor,
  type PdfMarkerKind,
} from '@/export/pdf/marker-colours'
import { cutIntoPieces, joinWithSeams, SEAM } from '@/export/pdf/page-seams'
import { printReport } from '@/export/pdf/report-pdf'
import { printer } from '@/platform/printer'

const marker = (kind: PdfMarkerKind, index: number) =>
  `<i class="${kind}" style="background: ${pdfMarkerCssColor(kind, index)}"></i>`
const section = (index: number, text: string) =>
  `${SEAM}<section>${marker('section', index)}<h2>${text}</h2></section>`
const style = `<head><meta charset="utf-8"><style>
  * { print-color-adjust: exact }
  body { margin: 40px } a { display: block; position: relative; height: 30px }
  i { display: block; width: 1px; height: 1px } a i { position: absolute; right: 2px; top: 15px }
  section, .sheet { break-before: page }</style></head><body>`

const portraitHtml = `${style}
  ${[1, 2, 3].map((index) => `<a href="#report-section-${index}">第 ${index} 节${marker('toc', index)}</a>`).join('')}
  <a href="#visit-packet-V300">就诊${marker('visit-line', 300)}</a><a href="https://example.org">网页</a>
  ${section(1, '概要 (1 0 0 rg 2 2 2 2 re f)')}${section(2, '占位')}${section(3, '就诊')}
  ${SEAM}<section>${marker('visit', 300)}V300</section>`
const landscapeHtml = `${style}<div>一</div>${SEAM}<div class="sheet">二</div>${SEAM}<div class="sheet">三</div>`
const report = {
  portraitHtml,
  portraitFallbackHtml: `${portraitHtml}<section>总表</section>`,
  landscapeHtml,
  matrixAnchor: 'report-section-2',
}

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/** What was written onto a page after it had been printed, with the right end of each text. */
function additions(page: PDFPage) {
  const contents = page.node.Contents()
  const streams = contents instanceof PDFArray ? contents.asArray() : []
  return streams.flatMap((entry) => {
    const stream = page.doc.context.lookup(entry)
    if (!(stream instanceof PDFRawStream)) return []
    const drawn = new TextDecoder('latin1').decode(decodePDFRawStream(stream).decode())
    const texts = drawn.matchAll(/1 0 0 1 (\S+) (\S+) Tm\s+<([\dA-F]+)> Tj/g)
    return Array.from(texts, ([, , y, hex]) => ({
      text: Buffer.from(hex!, 'hex').toString('latin1'),
      y: Math.round(Number(y)),
    }))
  })
}

test('markers are found where the printer has drawn them', async () => {
  const document = await PDFDocument.load(await printer.toPdf(portraitHtml, A4_PORTRAIT))
  const { section: sections, toc, visit } = await findPdfMarkers(document)
  const pageOf = new Map(document.getPages().map((page, index) => [page, index]))
  expect([...sections].map(([index, { page }]) => [index, pageOf.get(page)])).toEqual([
    [1, 1],
    [2, 2],
    [3, 3],
  ])
  expect([...visit.keys()]).toEqual([300])
  // 40 pixels from the left, at three quarters of a point each, and right at the top.
  expect(sections.get(1)!.x).toBeCloseTo(30, 0)
  expect(sections.get(1)!.y).toBeCloseTo(841 - 0.75, 0)
  const lines = [...toc.values()]
  expect(lines.map(({ page }) => pageOf.get(page))).toEqual([0, 0, 0])
  expect(lines[0]!.y - lines[1]!.y).toBeCloseTo(22.5, 1)
})

test('landscape pages take the place of theirs, and all numbers follow', async () => {
  const pages = (await PDFDocument.load(await printReport(report))).getPages()
  expect(pages.map((page) => Math.round(page.getWidth()))).toEqual([
    595, 595, 841, 841, 841, 595, 595,
  ])
  const [cover, ...others] = pages.map(additions)
  expect(cover!.map(({ text }) => text)).toEqual(['2', '3', '6', '7', '1 / 7'])
  expect(cover!.at(-1)!.y).toBe(18)
  expect(others.map((added) => added.map(({ text }) => text))).toEqual(
    [2, 3, 4, 5, 6, 7].map((page) => [`${page} / 7`]),
  )
  expect(pages.flatMap((page) => page.node.Annots()?.asArray() ?? [])).toEqual([])
})

test.each(['report-section-9', 'nowhere'])(
  'results stay in a report whose landscape pages find no place: %s',
  async (matrixAnchor) => {
    const pdf = await printReport({ ...report, matrixAnchor })
    const pages = (await PDFDocument.load(pdf)).getPages()
    expect(pages.map((page) => page.getWidth() > page.getHeight())).toEqual(Array(6).fill(false))
    expect(additions(pages.at(-1)!)).toMatchObject([{ text: '6 / 6' }])
  },
)

test('long documents are cut into pieces of some fifty pages, without a loss', () => {
  const bodyOf = (pieces: readonly string[]) => pieces.map((piece) => piece.replace(style, ''))
  const sheets = Array.from({ length: 120 }, (_, index) => `<section>第 ${index} 页</section>`)
  const pieces = cutIntoPieces(style + sheets.join(SEAM), 'landscape')
  expect(pieces).toHaveLength(3)
  expect(bodyOf(pieces).join('')).toBe(sheets.join(''))

  const cards = Array.from({ length: 1000 }, (_, index) => `<p>${index}${'长'.repeat(1000)}</p>`)
  const html = `${style}<section>${joinWithSeams(cards)}</section>`
  const cut = bodyOf(cutIntoPieces(html, 'portrait'))
  expect(cut).toHaveLength(6)
  for (const piece of cut) expect(piece).toMatch(/^<section[^>]*>[^]*<\/section>$/)
  expect(cut.join('').match(/<p>\d+/g)).toHaveLength(1000)
})

test('a print that never ends is begun once more, and fails when that does not end either', async () => {
  const pdf = await printer.toPdf(style, A4_LANDSCAPE)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const print = vi.spyOn(printer, 'toPdf')
  const never = () => new Promise<Uint8Array>(() => {})
  const alone = { ...report, landscapeHtml: null, matrixAnchor: null }

  print.mockImplementationOnce(never).mockResolvedValueOnce(pdf)
  const second = printReport(alone)
  await vi.advanceTimersByTimeAsync(300_000)
  expect(await PDFDocument.load(await second)).toBeTruthy()

  print.mockClear().mockImplementation(never)
  const lost = printReport(alone).catch((error) => error.message)
  await vi.advanceTimersByTimeAsync(300_000)
  expect(await lost).toBe('PRINT_TIMEOUT')
  expect(print).toHaveBeenCalledTimes(2)
})
