import { PDFDocument } from '@pdfme/pdf-lib'
import { expect, test } from 'vitest'
import { A4_PORTRAIT, pdfMarkerCssColor } from '@/export/pdf/marker-colours'
import { addPageNumbersToPdf } from '@/export/pdf/page-numbers'
import { printer } from '@/platform/printer'

test('numbering 200 pages', async ({ bench }) => {
  const row = '<tr><td>白细胞计数</td><td>4.2</td><td>10^9/L</td><td>3.5–9.5</td></tr>'
  const marker = (index: number) =>
    `<i style="display:block;width:1px;height:1px;background:${pdfMarkerCssColor('section', index)}"></i>`
  const sheets = Array.from(
    { length: 199 },
    (_, index) =>
      `<section style="break-before:page">${index < 9 ? marker(index + 1) : ''}<table>${row.repeat(30)}</table></section>`,
  )
  const pdf = await printer.toPdf(
    `<meta charset="utf-8"><style>*{print-color-adjust:exact}</style>${sheets.join('')}`,
    A4_PORTRAIT,
  )
  const result = await bench.compare(
    bench('number', async () => void (await addPageNumbersToPdf(pdf))),
    bench('load and save', async () => void (await (await PDFDocument.load(pdf)).save())),
    { iterations: 20, time: 0, warmupIterations: 5, warmupTime: 0 },
  )
  expect(result.get('number').latency.min / result.get('load and save').latency.min).toBeLessThan(5)
})
