import { afterAll, beforeAll, expect, test } from 'vitest'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'
import { signIn } from './sign-in.ts'

let app: BrowserApp

beforeAll(async () => {
  app = await openBrowserApp()
})
afterAll(() => app.close())

test('the next visit shows on the Me tab, and is there after a reload', async () => {
  const context = await app.newContext()
  const page = await context.newPage()
  await signIn(page, app.server)
  await page.getByRole('tab', { name: '我的' }).click()
  await page.getByText('设置下次复诊日期后可提醒').click()

  await page.getByRole('button', { name: /选择日期/ }).click()
  await page.getByRole('button', { name: '下个月' }).click()
  await page.getByRole('button', { name: /月15日$/ }).click()
  await page.getByRole('button', { name: /^确认日期/ }).click()
  await page.getByRole('textbox', { name: '医院' }).fill('市人民医院')
  await page.getByRole('switch', { name: '开启复诊提醒' }).click()
  await page.getByText('保存设置').click()

  await page.getByText('提前 3 天 · 09:00').waitFor()
  await page.reload()
  await page.getByText('提前 3 天 · 09:00').click()
  const hospital = page.getByRole('textbox', { name: '医院' })
  await expect.poll(() => hospital.inputValue()).toBe('市人民医院')
  await page.getByText(/月15日/).waitFor()
  await context.close()
})
