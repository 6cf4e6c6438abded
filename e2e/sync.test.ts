import { readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { sampleReport } from '../dev-service/sample-report.ts'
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

/** Turned on by the first phone, it is on for all. */
async function turnOnSync(page: Page) {
  await page.getByRole('tab', { name: '我的' }).click()
  await page.getByRole('switch', { name: '云端同步' }).click()
  await waitForSync(page)
}

async function waitForSync(page: Page) {
  await page.getByRole('tab', { name: '我的' }).click()
  await page.getByText('已同步 · 设备间会自动更新').waitFor()
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const dose = (page: Page, state: string) =>
  page.getByRole('checkbox', { name: `08:00，1 片，${state}`, exact: true })

test('a note and a dose of one day, written on two phones apart, stand on both', async () => {
  const email = 'two-phones@example.org'
  const { page: first } = await openPhone(email)
  await turnOnSync(first)
  await first.getByRole('tab', { name: '今日' }).click()
  await button(first, '添加药物').click()
  await first.getByLabel('药物名称').fill('羟氯喹')
  await button(first, '保存').click()
  await first.waitForURL('**/today')
  await dose(first, '未记录').waitFor()
  await waitForSync(first)
  await first.getByRole('tab', { name: '今日' }).click()

  const { page: second, context } = await openPhone(email)
  await dose(second, '未记录').waitFor()
  // The scripts of the other tabs may still be on their way.
  await context.route(/^(?!.*\.js$)/, (route) => route.abort())
  await dose(second, '未记录').click()
  await button(first, '开始今天的记录').click()
  await first.getByRole('textbox', { name: '想说的话' }).fill('晒了太阳')
  await first.getByRole('button', { name: /^(保存今天|更新今天的记录)$/ }).click()
  await button(first, '编辑今天的记录').waitFor()
  await context.unrouteAll()

  await dose(first, '已记录').waitFor()
  await dose(second, '已记录').waitFor()
  await second.reload()
  await button(second, '编辑今天的记录').click()
  const note = second.getByRole('textbox', { name: '想说的话' })
  await expect.poll(() => note.inputValue()).toBe('晒了太阳')
})

test('a new phone finds the reports of the others, with their photos', async () => {
  const email = 'new-phone@example.org'
  const { page: old, context: oldPhone } = await openPhone(email)
  await turnOnSync(old)
  app.server.service.putPaper(
    email,
    sampleReport('r1', { extension: 'png', content: await readFile('docs/screens.png') }),
  )
  await old.goto(`${app.server.url}/report/r1`)
  await button(old, '保存核对结果').click()
  await old.waitForURL('**/upload')
  await waitForSync(old)
  await oldPhone.close()

  const { page } = await openPhone(email)
  // The photo that the service had for reading it is no longer needed.
  app.server.service.steer({ path: '/files/*', answer: { status: 404 } })
  await page.getByRole('tab', { name: '上传' }).click()
  await page.getByRole('button', { name: /^云汀医院，/ }).click()
  await page.getByText('免疫检验').click()
  await page.getByText('已保存报告').waitFor()
  const photo = page.locator('img[src^="blob:"]').first()
  await expect
    .poll(() => photo.evaluate((image: HTMLImageElement) => image.naturalWidth), {
      timeout: 60_000,
    })
    .toBeGreaterThan(0)
  await page.goto(`${app.server.url}/metrics`)
  await page
    .getByText(/补体\s*C3/)
    .first()
    .waitFor()
})
