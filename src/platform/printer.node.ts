import type { Printer } from '@/platform/printer.types'

/** A phone gives its web view the paper in thousandths of an inch, and of the points of these only whole ones count. */
const asOnPhone = (points: number) => Math.floor((Math.round((points / 72) * 1000) * 72) / 1000)

/** The pages as a phone makes them: its web view prints with the same engine. */
export const printer: Printer = {
  makesFiles: true,
  async toPdf(html, { width, height }) {
    // Whoever starts the app loads this module, and hardly a test prints.
    const { openBrowser } = await import('../../scripts/browser.ts')
    const browser = await openBrowser()
    try {
      const page = await browser.newPage({ javaScriptEnabled: false })
      await page.setContent(html)
      const inches = (points: number) => `${asOnPhone(points) / 72}in`
      return await page.pdf({
        width: inches(width),
        height: inches(height),
        printBackground: true,
        preferCSSPageSize: false,
      })
    } finally {
      await browser.close()
    }
  },
  async print() {},
  async removeTraces() {},
}
