import { expect, onTestFinished, test } from 'vitest'
import { openBrowserApp } from './browser-app.ts'

test.each([
  { path: '/line-charts', chartTop: 90 },
  { path: '/trend-overviews', chartTop: 200 },
])('choosing a value among 2,000 of $path takes hardly longer than among 20', async (charts) => {
  const app = await openBrowserApp()
  onTestFinished(app.close)
  const page = await (await app.newContext()).newPage()
  await page.goto(`${app.server.url}/workshop${charts.path}`)
  const browser = await page.context().newCDPSession(page)
  await browser.send('Performance.enable')
  /** What the page has worked so far, in seconds, without what it waited. */
  async function readWork() {
    const { metrics } = await browser.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration')!.value
  }

  async function measure(count: number) {
    const chart = page.getByRole('region', { name: `${count}`, exact: true })
    await chart.scrollIntoViewIfNeeded()
    const { x, y } = (await chart.boundingBox())!
    await page.mouse.move(x + 50, y + charts.chartTop)
    await page.mouse.down()
    await page.mouse.move(x + 90, y + charts.chartTop, { steps: 4 })
    const before = await readWork()
    for (let step = 0; step < 100; step += 1)
      await page.mouse.move(x + (step % 2 ? 90 : 250), y + charts.chartTop)
    const work = (await readWork()) - before
    await page.mouse.up()
    return work
  }
  const ratios: number[] = []
  for (let run = 0; run < 5; run += 1) ratios.push((await measure(2000)) / (await measure(20)))
  console.log(`Among 2,000 values: ${ratios.map((ratio) => ratio.toFixed(2)).join(', ')} times`)
  expect(ratios.sort((a, b) => a - b)[2]).toBeLessThan(1.5)
})
