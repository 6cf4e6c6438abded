import {
  decodePDFRawStream,
  PDFArray,
  PDFDocument,
  type PDFPage,
  PDFRawStream,
} from '@pdfme/pdf-lib'
import { beforeAll, expect, test } from 'vitest'
import { findPdfMarkers } from '@/export/pdf/find-markers'
import { replacePdfPlaceholderWithLandscape } from '@/export/pdf/landscape-splice'
import { A4_LANDSCAPE, A4_PORTRAIT, pdfMarkerCssColor } from '@/export/pdf/marker-colours'
import { addPageNumbersToPdf } from '@/export/pdf/page-numbers'
import { printReport } from '@/export/pdf/report-pdf'
import { printer } from '@/platform/printer'

const marker = (kind: 'section' | 'toc', index: number) =>
  `<i class="${kind}" style="background: ${pdfMarkerCssColor(kind, index)}"></i>`
const section = (index: number, text: string) =>
  `<section id="report-section-${index}">${marker('section', index)}<h2>${text}</h2></section>`
const style = `<meta charset="utf-8"><style>
  * { print-color-adjust: exact }
  body { margin: 40px } a { display: block; position: relative; height: 30px }
  i { display: block; width: 1px; height: 1px } .toc { position: absolute; right: 2px; top: 15px }
  section, .sheet { break-before: page }</style>`

const portraitHtml = `${style}
  ${[1, 2, 3].map((index) => `<a href="#report-section-${index}">第 ${index} 节${marker('toc', index)}</a>`).join('')}
  <a href="#visit-packet-V1">就诊</a><a href="https://example.org">网页</a>
  ${section(1, '概要 (1 0 0 rg 2 2 2 2 re f)')}${section(2, '占位')}${section(3, '就诊')}
  <section id="visit-packet-V1">V1</section>`
const landscapeHtml = `${style}<div>一</div><div class="sheet">二</div><div class="sheet">三</div>`

let portrait: Uint8Array
let landscape: Uint8Array
beforeAll(async () => {
  portrait = await printer.toPdf(portraitHtml, A4_PORTRAIT)
  landscape = await printer.toPdf(landscapeHtml, A4_LANDSCAPE)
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
  const document = await PDFDocument.load(portrait)
  const { section: sections, toc } = findPdfMarkers(document)
  expect([...sections].map(([index, { pageIndex }]) => [index, pageIndex])).toEqual([
    [1, 1],
    [2, 2],
    [3, 3],
  ])
  // 40 pixels from the left, at three quarters of a point each, and right at the top.
  expect(sections.get(1)!.x).toBeCloseTo(30, 0)
  expect(sections.get(1)!.y).toBeCloseTo(842 - 0.75, 0)
  const lines = [...toc.values()]
  expect(lines.map(({ pageIndex }) => pageIndex)).toEqual([0, 0, 0])
  expect(lines[0]!.y - lines[1]!.y).toBeCloseTo(22.5, 1)
})

test('landscape pages take the place of theirs, and all numbers follow', async () => {
  const spliced = await replacePdfPlaceholderWithLandscape(portrait, landscape, 'report-section-2')
  const numbered = await PDFDocument.load(await addPageNumbersToPdf(spliced))
  const pages = numbered.getPages()
  expect(pages.map((page) => Math.round(page.getWidth()))).toEqual([
    595, 595, 842, 842, 842, 595, 595,
  ])

  const [cover, ...others] = pages.map(additions)
  expect(cover!.map(({ text }) => text)).toEqual(['2', '3', '6', '7', '1 / 7'])
  expect(cover!.at(-1)!.y).toBe(18)
  expect(others.map((added) => added.map(({ text }) => text))).toEqual(
    [2, 3, 4, 5, 6, 7].map((page) => [`${page} / 7`]),
  )
  expect(pages.some((page) => page.node.Annots())).toBe(false)
})

test.each([
  ['report-section-9', 'EXPORT_MATRIX_DESTINATION_MISSING'],
  ['nowhere', 'EXPORT_MATRIX_DESTINATION_MISSING'],
])('without the page that they replace, nothing is spliced: %s', async (anchor, code) => {
  await expect(replacePdfPlaceholderWithLandscape(portrait, landscape, anchor)).rejects.toThrow(
    code,
  )
})

test('results stay in a report whose landscape pages find no place', async () => {
  const report = await printReport({
    portraitHtml,
    portraitFallbackHtml: `${portraitHtml}<section>总表</section>`,
    landscapeHtml,
    matrixAnchor: 'report-section-9',
  })
  const pages = (await PDFDocument.load(report)).getPages()
  expect(pages.map((page) => page.getWidth() > page.getHeight())).toEqual(Array(6).fill(false))
  expect(additions(pages.at(-1)!)).toMatchObject([{ text: '6 / 6' }])
})
