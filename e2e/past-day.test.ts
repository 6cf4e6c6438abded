import { createCanvas } from '@napi-rs/canvas'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'
import { signIn } from './sign-in.ts'

let app: BrowserApp

beforeAll(async () => {
  app = await openBrowserApp()
})
afterAll(() => app.close())

test('a past day is corrected and gets a photo, and nothing of it is lost on the way', async () => {
  const context = await app.newContext()
  const page = await context.newPage()
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await signIn(page, app.server)
  const openDay = () => page.goto(`${app.server.url}/daily-record/2025-03-10`)

  await openDay()
  await page.getByText('补记当天').waitFor()
  await page.getByRole('checkbox', { name: '有点累' }).click()
  await page.getByLabel('体温 (°C)').fill('37,5')
  const choosing = page.waitForEvent('filechooser')
  await button('添加照片').click()
  const buffer = await createCanvas(300, 400).encode('png')
  await (await choosing).setFiles({ name: 'rash.png', mimeType: 'image/png', buffer })
  await page.getByLabel('照片说明').fill('左手')

  await button('保存').click()
  await page.waitForURL('**/timeline')

  await button('展开日常记录').click()
  await button('2025年3月10日，编辑记录').click()
  await page.getByRole('textbox', { name: '备注' }).fill('晒了太阳')
  await page.goBack()
  await page.getByText('还有未保存的修改').waitFor()
  await button('继续编辑').click()
  await button('保存').click()
  await page.waitForURL('**/timeline')

  await openDay()
  await page.getByText('编辑记录').waitFor()
  expect(await page.getByRole('checkbox', { name: '有点累' }).isChecked()).toBe(true)
  expect(await page.getByLabel('体温 (°C)').inputValue()).toBe('37.5')
  expect(await page.getByRole('textbox', { name: '备注' }).inputValue()).toBe('晒了太阳')
  expect(await page.getByLabel('照片说明').inputValue()).toBe('左手')
  // The photo itself, and not only its row.
  const photo = page.locator('img[src^="blob:"]')
  await expect.poll(() => photo.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(300)
  await context.close()
})
