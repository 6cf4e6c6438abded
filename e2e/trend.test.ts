import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'
import { signIn } from './sign-in.ts'

let app: BrowserApp
let page: Page

beforeAll(async () => {
  app = await openBrowserApp()
  page = await (await app.newContext()).newPage()
})
afterAll(() => app.close())

const button = (name: string | RegExp) => page.getByRole('button', { name })
/** What stands under the chart about the value at the finger. */
const chosen = (value: string) => page.getByRole('group', { name: `2021/03/05，${value}` })

/** Slides along the chart from its right end to its left. */
async function slideToOldest() {
  const { x, y, width } = (await page.locator('svg', { hasText: '2021' }).first().boundingBox())!
  await page.mouse.move(x + width - 30, y + 50)
  await page.mouse.down()
  await page.mouse.move(x + 40, y + 50, { steps: 8 })
  await page.mouse.up()
}

test('an older value is typed into a trend, found on its line, corrected and deleted', async () => {
  await signIn(page, app.server)
  await page.getByRole('tab', { name: '指标' }).click()
  await button('添加自定义指标').click()
  await page.getByPlaceholder('例如：晨起体温').fill('体重')
  await page.getByPlaceholder('输入这次的数值').fill('52.4')
  await button('创建指标').click()
  await button('体重，52.4').click()

  await button('手动补一条记录').click()
  await page.getByLabel('结果', { exact: true }).fill('48.5')
  await button('今天').click()
  await page.locator('input[type=date]').fill('2021-03-05')
  await page.getByRole('radio', { name: '个人记录' }).click()
  await button('保存这条记录').click()

  await slideToOldest()
  await chosen('48.5').waitFor()

  await button('编辑').last().click()
  await page.getByLabel('结果', { exact: true }).fill('49.5')
  await button('保存修改').click()
  await slideToOldest()
  await chosen('49.5').waitFor()

  await button('删除').last().click()
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await chosen('49.5').waitFor({ state: 'detached' })
  await page.reload()
  await button('编辑').waitFor()
  expect(await button('编辑').count()).toBe(1)
})
