import type { BrowserContext, Request } from 'playwright-core'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'
import { signIn } from './sign-in.ts'

let app: BrowserApp
let context: BrowserContext

beforeAll(async () => {
  app = await openBrowserApp()
})
afterEach(() => context.close())
afterAll(() => app.close())

test('the first screen needs at most 600 KB of scripts, and only the fonts that it shows', async () => {
  context = await app.newContext()
  const page = await context.newPage()
  const loaded: Request[] = []
  page.on('requestfinished', (request) => void loaded.push(request))
  const hasFont = page.waitForEvent('requestfinished', (request) => request.url().endsWith('.ttf'))
  await page.goto(app.server.url)
  await page.getByText('用邮箱验证码登录').waitFor()
  await hasFont
  await page.waitForLoadState('networkidle')

  const files = await Promise.all(
    loaded.map(async (request) => {
      const { responseBodySize: size } = await request.sizes()
      return { name: new URL(request.url()).pathname, size }
    }),
  )
  const scripts = files.filter(({ name }) => name.endsWith('.js'))
  expect(scripts.reduce((sum, { size }) => sum + size, 0)).toBeLessThan(600_000)
  const fonts = files.filter(({ name }) => name.endsWith('.ttf'))
  expect(fonts.map(({ name }) => name)).toEqual([expect.stringContaining('Fraunces_600SemiBold')])
})

test('in Taiwan the page speaks Traditional Chinese, and says so to the browser', async () => {
  context = await app.newContext({ locale: 'zh-TW' })
  const page = await context.newPage()
  await page.goto(app.server.url)
  await page.getByText('用郵箱驗證碼登錄').waitFor()
  expect(await page.locator('html').getAttribute('lang')).toBe('zh-Hant')
})

test('after a screen that the browser could not fetch, the next try leads back into the app', async () => {
  context = await app.newContext()
  const page = await context.newPage()
  await signIn(page, app.server)
  await page.getByRole('tab', { name: '我的' }).click()
  await page.route('**/meds-*.js', (route) => route.abort())
  await page.getByRole('button', { name: '用药信息' }).click()
  const tryAgain = page.getByRole('button', { name: '重新尝试' })
  await tryAgain.waitFor()
  await page.unrouteAll()
  await tryAgain.click()
  await page.getByRole('tab', { name: '我的' }).click()
  await page.getByRole('button', { name: '用药信息' }).click()
  await page.waitForURL('**/meds')
})
