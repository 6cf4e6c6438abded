import type { BrowserContext, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import type { WebServer } from '../scripts/web-server.ts'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'
import { signIn } from './sign-in.ts'

let app: BrowserApp
let server: WebServer
let context: BrowserContext
let page: Page

beforeAll(async () => {
  app = await openBrowserApp()
  server = app.server
})
beforeEach(async () => {
  context = await app.newContext()
  page = await context.newPage()
})
afterEach(async () => {
  server.service.resetSteering()
  await context.close()
})
afterAll(() => app.close())

const tab = (name: string) => page.getByRole('tab', { name })
/** The files of the record, by the names that the app gives them. */
const storedRecords = () =>
  page.evaluate(async () => {
    const root = await navigator.storage.getDirectory()
    const names: string[] = []
    for await (const name of (await root.getDirectoryHandle('database-names')).keys())
      names.push(name)
    return names
  })
const button = (name: string) => page.getByRole('button', { name, exact: true })

test('a new person reads the policy, signs in, accepts the disclaimer and stands on Today', async () => {
  await page.goto(`${server.url}/me`)
  await page.getByText('隐私政策', { exact: true }).click()
  await page.getByText('关闭', { exact: true }).click()
  await signIn(page, server)
  await page.waitForURL('**/today')
})

test('whoever comes back without the service is in at once', async () => {
  await signIn(page, server)
  server.service.steer({ path: '/*', drop: 'request' })
  await page.reload()
  await tab('今日').waitFor()
})

test('signing out leads to the sign-in screen and stays there', async () => {
  await signIn(page, server)
  await tab('我的').click()
  await page.getByText('退出登录').click()
  await page.getByRole('dialog').getByRole('button', { name: '退出登录' }).click()
  await page.getByText('用邮箱验证码登录').waitFor()
  await page.reload()
  await page.getByText('用邮箱验证码登录').waitFor()
})

test('a deleted account leaves nothing on the device', async () => {
  await signIn(page, server, 'leaving@example.org')
  await expect
    .poll(storedRecords, { timeout: 60_000 })
    .toContainEqual(expect.stringMatching(/^tidewell_.+\.db$/))
  await tab('我的').click()
  await page.getByText('删除账号').click()
  await page.getByText('我明白删除后所有数据将无法找回').click()
  await button('删除账号').click()
  await page.getByText('用邮箱验证码登录').waitFor()
  expect(await storedRecords()).not.toContainEqual(expect.stringMatching(/^tidewell_.+/))
})

test('the app lives in one window, and the next waits for it to close', async () => {
  await page.goto(server.url)
  await page.getByText('用邮箱验证码登录').waitFor()
  const second = await context.newPage()
  await second.goto(server.url)
  await second.getByText('Orivane 已在另一个窗口中打开').waitFor()

  await page.bringToFront()
  await hide(second)
  await signIn(page, server)
  await page.reload()
  await tab('今日').waitFor()
  await second.getByText('Orivane 已在另一个窗口中打开').waitFor()

  await page.close()
  await hide(second, false)
  await second.getByRole('tab', { name: '今日' }).waitFor()
})

/** As if the person turned to another window: of a browser without a screen, all windows count as seen. */
const hide = (window: Page, isHidden = true) =>
  window.evaluate(
    (visibilityState) => {
      Object.defineProperty(document, 'visibilityState', {
        value: visibilityState,
        configurable: true,
      })
      document.dispatchEvent(new Event('visibilitychange'))
    },
    isHidden ? 'hidden' : 'visible',
  )
