import { mkdir } from 'node:fs/promises'
import { parseArgs } from 'node:util'
import type { BrowserContextOptions, Page } from 'playwright-core'
import { signIn } from '../e2e/sign-in.ts'
import { openBrowser } from './browser.ts'
import { build, buildWorkshop } from './build.ts'
import { openFilledApp } from './filled-app.ts'
import { lookAtPhone } from './phone-look.ts'
import { startWebServer } from './web-server.ts'

const { values, positionals: paths } = parseArgs({
  allowPositionals: true,
  options: {
    workshop: { type: 'boolean', default: false },
    filled: { type: 'boolean', default: false },
    'signed-out': { type: 'boolean', default: false },
    locale: { type: 'string', default: 'zh-CN' },
    'reduced-motion': { type: 'boolean', default: false },
    whole: { type: 'boolean', default: false },
    phone: { type: 'boolean', default: false },
    width: { type: 'string' },
    type: { type: 'string', default: '1' },
  },
})
if (paths.length === 0) {
  console.log(`Usage: npm run look -- [options] /path …
  --workshop         pages of src/workshop instead of the app
  --filled           with sample data in the record, made at the first look of each day
  --signed-out       without signing in first
  --locale zh-TW     the device's language and region
  --reduced-motion   as for people whom movement disturbs
  --whole            the page at its full height
  --width 320        in this width only: in points, instead of 390 and 1024, or of
                     a phone's 360
  --phone            as a phone lays it out, and what is cut off there; between
                     paths may stand the text of something to press
    --type 1.3       with type of this size`)
  process.exit(1)
}

const { workshop, filled, locale, whole } = values
if (values.phone) {
  const size = { width: Number(values.width ?? 360), fontScale: Number(values.type) }
  await lookAtPhone({ steps: paths, filled, whole, ...size })
  process.exit()
}

const sizes = values.width
  ? [{ width: Number(values.width), height: 844 }]
  : [
      { width: 390, height: 844 },
      { width: 1024, height: 1366 },
    ]
await (workshop ? buildWorkshop() : build({ platform: 'web', folder: '.data/web' }))
await mkdir('looks', { recursive: true })

const settings: BrowserContextOptions = {
  locale,
  reducedMotion: values['reduced-motion'] ? 'reduce' : 'no-preference',
}
const { server, context, page } = await (filled ? openFilledApp(settings) : openNewApp(settings))
const told = new Set<string>()
page.on('console', (message) => {
  if (message.type() !== 'error' || told.has(message.text())) return
  told.add(message.text())
  console.log(`  the page says: ${message.text()}`)
})
if (!workshop && !filled && !values['signed-out']) await signIn(page, server)

for (const size of sizes) {
  await page.setViewportSize(size)
  for (const path of paths) {
    await page.goto(`${server.url}${workshop ? '/workshop' : ''}${path}`)
    await page.waitForLoadState('networkidle')
    await settle(page)
    if (whole) await growToContent(page, size)
    const name = path.replace(/[^a-zA-Z0-9]+/g, '-').replace(/^-|-$/g, '') || 'index'
    const file = `looks/${name}-${size.width}.png`
    await page.screenshot({ path: file })
    await page.setViewportSize(size)
    console.log(file)
  }
}

await context.close()
await context.browser()?.close()
await server.close()

/** Waits until the page shows words, loads nothing and no longer changes, which takes its time on a busy machine. */
async function settle(page: Page) {
  let before = ''
  for (let tries = 0; tries < 50; tries++) {
    await page.waitForTimeout(600)
    const now = await page.evaluate(() => document.body.innerText)
    const isLoading = await page.getByRole('progressbar').first().isVisible()
    if (now.trim() && now === before && !isLoading) return
    before = now
  }
}

async function openNewApp(settings: BrowserContextOptions) {
  const server = await startWebServer({
    port: 0,
    pages: { folder: '.data/web' },
    service: { databaseFile: ':memory:' },
  })
  const context = await (await openBrowser()).newContext(settings)
  return { server, context, page: await context.newPage() }
}

/** The app scrolls inside its own views, so a picture of all of it needs a window as tall as them. */
async function growToContent(page: Page, size: { width: number; height: number }) {
  const hidden = await page.evaluate(() =>
    Math.max(0, ...[...document.querySelectorAll('*')].map((e) => e.scrollHeight - e.clientHeight)),
  )
  await page.setViewportSize({ width: size.width, height: Math.min(size.height + hidden, 16_000) })
  await page.waitForTimeout(300)
}
