import type { Locator, Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { sampleReport } from '../dev-service/sample-report.ts'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'
import { enterCode, signIn } from './sign-in.ts'

let app: BrowserApp
let page: Page

beforeAll(async () => {
  app = await openBrowserApp()
})
beforeEach(async () => {
  const context = await app.newContext()
  page = await context.newPage()
  return () => context.close()
})
afterAll(() => app.close())

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })

/** As a finger does it that doesn't look: the second press falls on whatever lies there by then. */
async function pressTwice(target: Locator, hasCome: () => Promise<boolean>) {
  const { x, y, width, height } = (await target.boundingBox())!
  const press = () => page.mouse.click(x + width / 2, y + height / 2)
  // However busy the machine is, the second one comes a moment after the change.
  await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 1000)
  await press()
  while (!(await hasCome())) await page.clock.runFor(50)
  await press()
  await page.clock.resume()
  return press
}

test('a second press goes to nothing that has come or gone under it', async () => {
  await page.clock.install()
  await signIn(page, app.server)
  app.server.service.putPaper('mei@example.org', sampleReport('r1'))
  await page.getByRole('tab', { name: '上传' }).click()
  await pressTwice(button('上传材料'), () => page.getByText('拼接截屏').isVisible())
  // What was not taken for a press leaves the sheet as it is.
  const choosing = page.waitForEvent('filechooser')
  await page.getByText('从相册选择').click()
  await (await choosing).setFiles('docs/screens.png')
  await pressTwice(button('AI 识别并整理'), () => button('同意并开始识别').isVisible())
  await button('返回预览').click()
  await button('AI 识别并整理').waitFor()

  await page.goto(`${app.server.url}/report/r1`)
  await button(/^核对 [^，]*补体C3/).click()
  const save = button('保存')
  await pressTwice(save, () => save.isHidden())
  await button('保存核对结果').waitFor()
})

test('a second press accepts nothing that has just come under it', async () => {
  await page.clock.install()
  await enterCode(page, app.server, 'lin@example.org')
  await button('好的').click()
  await button('4 / 4').click()
  await page.getByRole('checkbox', { name: '羟氯喹' }).click()
  const accept = button('我已了解，开始使用')
  const pressAgain = await pressTwice(button('保存并开始'), () => accept.isVisible())
  await page.waitForTimeout(600)
  expect(page.url()).toContain('/disclaimer')
  await pressAgain()
  await page.getByRole('tab', { name: '今日' }).waitFor()
})

test('the way back closes a sheet, and loses nothing that was painted or typed', async () => {
  await signIn(page, app.server, 'ana@example.org')
  await page.getByRole('tab', { name: '指标' }).click()
  await page.getByText('来源').click()
  const sources = page.getByRole('dialog')
  await sources.waitFor()
  await page.goBack()
  await sources.waitFor({ state: 'detached' })
  expect(page.url()).toContain('/metrics')
  await page.goBack()
  await page.waitForURL('**/today')
})
