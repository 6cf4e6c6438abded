import { readdir, readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { WebServer } from '../scripts/web-server.ts'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'
import { signIn } from './sign-in.ts'

let app: BrowserApp
let server: WebServer
let page: Page

beforeAll(async () => {
  app = await openBrowserApp()
  server = app.server
  page = await (await app.newContext()).newPage()
})
afterAll(() => app.close())

test('a record filled beside the app is there when the app opens again', async () => {
  const status = page.getByRole('status')
  await signIn(page, server)
  await page.goto(`${server.url}/workshop/sample-data`)
  await status.getByText('mei@example.org has 0 reports and 0 trends').waitFor()
  await page.getByRole('button', { name: 'Every kind of trend' }).click()
  await status.getByText('19 reports and 6 trends').waitFor()

  await page.getByText('Back to the app').click()
  await page.getByRole('tab', { name: '今日' }).waitFor()
  await page.reload()
  await page.getByRole('tab', { name: '今日' }).waitFor()
  await page.goto(`${server.url}/workshop/sample-data`)
  await status.getByText('19 reports and 6 trends').waitFor()
})

test('what an older file beside the record still holds is there at the next start', async () => {
  await page.getByRole('button', { name: 'An older file' }).click()
  await page.getByRole('status').getByText('Done: now 19 reports').waitFor()

  await page.getByText('Back to the app').click()
  await page.getByRole('tab', { name: '今日' }).waitFor()
  await page.goto(`${server.url}/report/older-file-2`)
  await page.getByText('0.71').waitFor()
  await page.getByRole('button', { name: '放大查看原图' }).waitFor()
  let patienceMs = 1000
  const visitApp = async () => {
    await page.goto(`${server.url}/today`)
    await page.getByRole('tab', { name: '今日' }).waitFor()
    // It gives the results their trend some time after it has opened, which a busy machine makes long.
    await page.waitForTimeout((patienceMs *= 2))
    await page.goto(`${server.url}/workshop/sample-data`)
    return page.getByRole('status').getByText('21 reports and').innerText()
  }
  await expect.poll(visitApp, { timeout: 200_000 }).toContain('7 trends')
})

test('the app itself holds none of it', async () => {
  const words = [
    'test-all-trends-',
    'test-core-report-',
    'promo-report-',
    'old-lab-real-',
    'ten-years-',
    'older-file-',
  ]
  const findWords = async (folder: string) => {
    const files = await readdir(folder, { recursive: true })
    const scripts = files.filter((file) => file.endsWith('.js'))
    const texts = await Promise.all(scripts.map((file) => readFile(`${folder}/${file}`, 'utf8')))
    return words.filter((word) => texts.some((text) => text.includes(word)))
  }
  expect(await findWords('.data/workshop')).toEqual(words)
  expect(await findWords('.data/web')).toEqual([])
})
