import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'
import { signIn } from './sign-in.ts'

let app: BrowserApp

beforeAll(async () => {
  app = await openBrowserApp()
})
afterAll(() => app.close())

/** A browser of its own, which to the service is one more phone of the account. */
async function openPhone(email: string) {
  const context = await app.newContext()
  const page = await context.newPage()
  await signIn(page, app.server, email)
  return { context, page }
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const dose = (page: Page, state: string) =>
  page.getByRole('checkbox', { name: `08:00，1 片，${state}`, exact: true })

test('a note and a dose of one day, written on two phones apart, stand on both', async () => {
  const email = 'two-phones@example.org'
  const { page: first } = await openPhone(email)
  await first.getByRole('tab', { name: '我的' }).click()
  await first.getByRole('switch', { name: '云端同步' }).click()
  await first.getByText('已同步 · 设备间会自动更新').waitFor()
  await first.getByRole('tab', { name: '今日' }).click()
  await button(first, '添加药物').click()
  await first.getByLabel('药物名称').fill('羟氯喹')
  await button(first, '保存').click()
  await first.waitForURL('**/today')
  await dose(first, '未记录').waitFor()
  await first.getByRole('tab', { name: '我的' }).click()
  await first.getByText('已同步 · 设备间会自动更新').waitFor()
  await first.getByRole('tab', { name: '今日' }).click()

  const { page: second, context } = await openPhone(email)
  await dose(second, '未记录').waitFor()
  await context.setOffline(true)
  await dose(second, '未记录').click()
  await button(first, '开始今天的记录').click()
  await first.getByRole('textbox', { name: '想说的话' }).fill('晒了太阳')
  await first.getByRole('button', { name: /^(保存今天|更新今天的记录)$/ }).click()
  await button(first, '编辑今天的记录').waitFor()
  await context.setOffline(false)

  await dose(first, '已记录').waitFor()
  await dose(second, '已记录').waitFor()
  await second.reload()
  await button(second, '编辑今天的记录').click()
  const note = second.getByRole('textbox', { name: '想说的话' })
  await expect.poll(() => note.inputValue(), { timeout: 60_000 }).toBe('晒了太阳')
})
