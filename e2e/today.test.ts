import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'
import { scriptSpeech } from './scripted-speech.ts'
import { signIn } from './sign-in.ts'

let app: BrowserApp
let page: Page

beforeAll(async () => {
  app = await openBrowserApp()
  const context = await app.newContext()
  await scriptSpeech(context, '下午在公园走了半小时')
  page = await context.newPage()
  await page.clock.install()
})
afterAll(() => app.close())

const button = (name: string) => page.getByRole('button', { name, exact: true })
const choice = (name: string) => page.getByRole('checkbox', { name, exact: true })

test('a ticked dose, a mood and a dictated note are there after a reload', async () => {
  await signIn(page, app.server)
  await button('添加药物').click()
  await page.getByLabel('药物名称').fill('羟氯喹')
  await button('保存').click()
  await page.waitForURL('**/today')

  await choice('08:00，1 片，未记录').click()
  await choice('08:00，1 片，已记录').waitFor()
  // Saved by itself.
  await button('编辑今天的记录').click()
  await choice('平和').click()
  const note = page.getByRole('textbox', { name: '想说的话' })
  await note.fill('散步。')
  await button('按住 说话').hover()
  await page.mouse.down()
  await page.getByText('松开结束 · 正在聆听…').waitFor()
  await page.waitForTimeout(600)
  await page.mouse.up()
  await expect.poll(() => note.inputValue()).toBe('散步。 下午在公园走了半小时')
  await button('更新今天的记录').click()
  await button('编辑今天的记录').waitFor()

  await page.reload()
  await choice('08:00，1 片，已记录').waitFor()
  await choice('20:00，1 片，未记录').waitFor()
  await button('编辑今天的记录').click()
  expect(await choice('平和').isChecked()).toBe(true)
  expect(await note.inputValue()).toBe('散步。 下午在公园走了半小时')
})

test('a page that is closed right after a tick asks first, and keeps it', async () => {
  await button('‹ 今日').click()
  // The next day is still empty, and tells when it is saved. With its clock stopped, nothing but the closing saves it.
  await page.clock.pauseAt(Date.now() + 24 * 60 * 60_000)
  await button('开始今天的记录').waitFor()
  const asked = page.waitForEvent('dialog')
  await choice('20:00，1 片，未记录').click()
  await page.close({ runBeforeUnload: true })
  expect((await asked).type()).toBe('beforeunload')
  await (await asked).dismiss()
  await button('编辑今天的记录').waitFor()
  await page.clock.resume()
  await page.reload()
  await choice('20:00，1 片，已记录').waitFor()
})
