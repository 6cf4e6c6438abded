import type { BrowserContextOptions } from 'playwright-core'
import { openBrowser } from '../scripts/browser.ts'
import { startWebServer } from '../scripts/web-server.ts'

/** Built pages with a service of their own, and a browser to open them in. */
export async function openBrowserApp(folder = '.data/web') {
  const server = await startWebServer({
    port: 0,
    pages: { folder },
    service: { databaseFile: ':memory:' },
  })
  const browser = await openBrowser()
  return {
    server,
    /** A browser without a past, as somebody in mainland China has it. */
    async newContext(settings: BrowserContextOptions = {}) {
      const context = await browser.newContext({
        viewport: { width: 390, height: 844 },
        locale: 'zh-CN',
        reducedMotion: 'reduce',
        ...settings,
      })
      // Catches what never comes, and tells what it was; a busy machine may take its time.
      context.setDefaultTimeout(60_000)
      return context
    },
    async close() {
      await browser.close()
      await server.close()
    },
  }
}

export type BrowserApp = Awaited<ReturnType<typeof openBrowserApp>>
