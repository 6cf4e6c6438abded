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

const button = (name: string) => page.getByRole('button', { name, exact: true })
const checkbox = (name: string) => page.getByRole('checkbox', { name, exact: true })

test('a person follows their blood pressure and a signal of their own, until they no longer do', async () => {
  await signIn(page, app.server)
  const openSignals = async () => {
    await page.goto(`${app.server.url}/me`)
    // The timeline, which lies behind this tab, has a "身体信号" of its own.
    await button('身体信号 自定义今日打卡里的身体信号').click()
    await checkbox('血压').waitFor()
  }

  await openSignals()
  await checkbox('血压').click()
  await button('血压 设置').click()
  await checkbox('脉搏').click()
  await button('保存').click()
  await page.waitForURL('**/me')

  await openSignals()
  await button('血压 设置').click()
  expect(await checkbox('脉搏').isChecked()).toBe(false)
  await page.getByText('自己加一个信号').click()
  await page.getByLabel('名称', { exact: true }).fill('耳鸣')
  await button('保存信号').click()

  await button('编辑 耳鸣').click()
  await page.getByLabel('程度 02').fill('一阵子')
  await button('删除这一档').click()
  await button('保存修改').click()
  await page.waitForURL('**/body-signals')
  await openSignals()
  await button('编辑 耳鸣').getByText('一阵子').waitFor()
  expect(await button('编辑 耳鸣').getByText('持续发作').count()).toBe(0)

  await button('编辑 耳鸣').click()
  await button('删除这个信号').click()
  await button('删除信号').click()
  await page.waitForURL('**/body-signals')
  await openSignals()
  expect(await button('编辑 耳鸣').count()).toBe(0)
})

test('after a reload, the way back leads to the screen that it names', async () => {
  await page.goto(`${app.server.url}/body-signals/new`)
  await button('身体信号').click()
  await page.waitForURL('**/body-signals')
  await button('我的').click()
  await page.waitForURL('**/me')
})
