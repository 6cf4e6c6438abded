import type { Page } from 'playwright-core'
import { afterAll, beforeAll, test } from 'vitest'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'
import { enterCode } from './sign-in.ts'

let app: BrowserApp
let page: Page

beforeAll(async () => {
  app = await openBrowserApp()
  page = await (await app.newContext()).newPage()
})
afterAll(() => app.close())

const button = (name: string) => page.getByRole('button', { name, exact: true })

test('a new person swipes to their first medicine, which then stands on Today; nobody is greeted twice', async () => {
  await enterCode(page, app.server)
  await button('好的').click()
  // So soon after a press, its place takes no other.
  await page.waitForTimeout(600)
  for (const slide of ['拍张检验单', '复诊不慌', '每天两分钟']) {
    const { x, y } = (await page.getByText(slide).boundingBox())!
    await page.mouse.move(x + 150, y)
    await page.mouse.down()
    await page.mouse.move(x + 95, y + 4, { steps: 4 })
    await page.mouse.up()
  }
  await page.getByRole('checkbox', { name: '泼尼松' }).click()
  await button('保存并开始').click()
  await button('我已了解，开始使用').click()
  await page.getByText('醋酸泼尼松').first().waitFor()

  await page.getByRole('tab', { name: '我的' }).click()
  await page.getByText('退出登录').click()
  await page.getByRole('dialog').getByRole('button', { name: '退出登录' }).click()
  await enterCode(page, app.server)
  await page.getByText('醋酸泼尼松').first().waitFor()
})
