import type { Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, test } from 'vitest'
import { sampleReport } from '../dev-service/sample-report.ts'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'
import { signIn } from './sign-in.ts'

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
const line = (name: string, result = '') =>
  button(new RegExp(`^核对 [^，]*${name}[^，]*，结果 ${result}`))

/** Sends a photo in from the Upload tab. */
async function sendPhoto() {
  await page.getByRole('tab', { name: '上传' }).click()
  await button('上传材料').click()
  const choosing = page.waitForEvent('filechooser')
  await page.getByText('从相册选择').click()
  await (await choosing).setFiles('docs/screens.png')
  await page.getByText('AI 识别并整理').click()
}

async function openFromUploads(hospital: string, report: string) {
  await page.getByText(hospital).click()
  await page.getByText(report).click()
}

async function correct(name: string, result: string) {
  await line(name).click()
  // The result takes what is typed without another tap.
  await page.locator('input:focus').waitFor()
  await page.keyboard.press('Control+A')
  await page.keyboard.type(result)
  await button('保存').click()
  await line(name, result).waitFor()
}

test('two photos of one test become one trend, with the value that was corrected', async () => {
  await signIn(page, app.server)
  await sendPhoto()
  await button('同意并开始识别').click()
  await correct('补体C3', '0.92')
  await button('保存核对结果').click()
  await page.waitForURL('**/upload')

  await sendPhoto()
  await line('补体C3', '71').waitFor()
  await button('保存核对结果').click()
  await page.waitForURL('**/upload')

  await openFromUploads('云汀医院', '免疫检验')
  await line('补体C3', '0.92').click()
  await button('记入趋势').click()
  await page.getByText(/2 条记录/).waitFor()
})

test('whoever goes back in the browser can stay with an edit, or save it on the way', async () => {
  await signIn(page, app.server, 'ana@example.org')
  app.server.service.putPaper('ana@example.org', sampleReport('r1'))
  await page.getByRole('tab', { name: '上传' }).click()
  await openFromUploads('云汀医院', '免疫检验')
  await correct('补体C3', '0.93')

  await page.goBack()
  await button('继续编辑').click()
  await line('补体C3', '0.93').waitFor()
  await page.goBack()
  await button('保存并继续').click()
  await page.waitForURL('**/upload')

  await page.goto(`${app.server.url}/report/r1`)
  await page.getByText('已保存报告').waitFor()
  await line('补体C3', '0.93').waitFor()
})
