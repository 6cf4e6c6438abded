import { createCanvas } from '@napi-rs/canvas'
import type { Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'
import { signIn } from './sign-in.ts'

let app: BrowserApp
let page: Page

beforeAll(async () => {
  app = await openBrowserApp()
})
beforeEach(async () => {
  page = await (await app.newContext()).newPage()
  await signIn(page, app.server)
})
afterEach(() => page.context().close())
afterAll(() => app.close())

const button = (name: string | RegExp) => page.getByRole('button', { name })
const openTimeline = () => page.goto(`${app.server.url}/timeline`)

async function choosePicture(press: () => Promise<void>) {
  const choosing = page.waitForEvent('filechooser')
  await press()
  const buffer = await createCanvas(90, 120).encode('jpeg')
  await (await choosing).setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer })
}

test('an old visit is added with a picture, found by its title, corrected and deleted', async () => {
  await page.getByRole('tab', { name: '时间线' }).click()
  await button('添加时间线记录').click()
  await button('就诊记录').click()
  await button('选择记录日期').click()
  await button('上个月').click()
  await button(/月15日$/).click()
  await button(/^确认日期/).click()
  await page.getByLabel('主题').fill('眼科复查')
  await button('添加图片').click()
  await choosePicture(() => button('从相册选择').click())
  await button('图片前移').waitFor()
  await button('保存').click()
  await page.waitForURL('**/timeline')

  await openTimeline()
  await button('搜索').click()
  await page.getByRole('textbox').fill('眼科')
  await button(/眼科复查.*1 张图片/).click()
  await page.getByLabel('主题').fill('眼底复查')
  await button('保存').click()
  await page.waitForURL('**/timeline')

  await openTimeline()
  await button(/眼底复查.*1 张图片/).click()
  await button('删除这条记录').click()
  await page.getByRole('button', { name: '删除', exact: true }).click()
  await page.waitForURL('**/timeline')
  await openTimeline()
  await page.getByText('今天还没记录').waitFor()
  expect(await page.getByText('眼底复查').count()).toBe(0)
})

test("a medical record that is sent in becomes a visit, and its medicines that day's plan", async () => {
  app.server.service.steer({ path: '/upload', times: 1, reads: 'medical_record' })
  await page.getByRole('tab', { name: '上传' }).click()
  await button('上传材料').click()
  await choosePicture(() => page.getByText('从相册选择').click())
  await button('AI 识别并整理').click()
  await button('同意并开始识别').click()
  await page.waitForURL(/\/medical-record\//)
  await page.getByText('本次开药').waitFor()

  await openTimeline()
  await button(/云汀市中心医院.*就诊记录/).click()
  await button(/系统性红斑狼疮.*3月18日/).waitFor()
  await button(/用药方案.*羟氯喹/).waitFor()
})
