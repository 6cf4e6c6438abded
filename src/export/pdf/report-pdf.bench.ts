import { PDFDocument } from '@pdfme/pdf-lib'
import { expect, test, vi } from 'vitest'
import { A4_PORTRAIT, pdfMarkerCssColor } from '@/export/pdf/marker-colours'
import { SEAM } from '@/export/pdf/page-seams'
import { printReport } from '@/export/pdf/report-pdf'
import { printer } from '@/platform/printer'

const PIECES = 4

test('joining and numbering 200 pages that were printed in pieces', async ({ bench }) => {
  const row = '<tr><td>白细胞计数</td><td>4.2</td><td>10^9/L</td><td>3.5–9.5</td></tr>'
  const marker = (index: number) =>
    `<i style="display:block;width:1px;height:1px;background:${pdfMarkerCssColor('visit', index)}"></i>`
  const sheets = Array.from(
    { length: 50 },
    (_, index) =>
      `<section style="break-before:page">${marker(index + 1)}<table>${row.repeat(30)}</table></section>`,
  )
  const pdf = await printer.toPdf(
    `<meta charset="utf-8"><style>*{print-color-adjust:exact}</style>${sheets.join('')}`,
    A4_PORTRAIT,
  )
  vi.spyOn(printer, 'toPdf').mockResolvedValue(pdf)
  const portraitHtml = `<body>${Array(PIECES).fill('-'.repeat(200_000)).join(SEAM)}`
  const report = {
    portraitHtml,
    portraitFallbackHtml: portraitHtml,
    landscapeHtml: null,
    matrixAnchor: null,
  }
  expect((await PDFDocument.load(await printReport(report))).getPageCount()).toBe(50 * PIECES)

  const result = await bench.compare(
    bench('join and number', async () => void (await printReport(report))),
    bench('load and save', async () => {
      for (let piece = 0; piece < PIECES; piece += 1) await (await PDFDocument.load(pdf)).save()
    }),
    { iterations: 20, time: 0, warmupIterations: 5, warmupTime: 0 },
  )
  const duration = (name: Parameters<typeof result.get>[0]) => result.get(name).latency.min
  expect(duration('join and number') / duration('load and save')).toBeLessThan(10)
})
