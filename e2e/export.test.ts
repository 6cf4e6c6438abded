import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'
import { readPages } from './pdf-text.ts'
import { signIn } from './sign-in.ts'

let app: BrowserApp
let page: Page

beforeAll(async () => {
  app = await openBrowserApp()
  page = await (await app.newContext()).newPage()
  await signIn(page, app.server)
  await page.goto(`${app.server.url}/workshop/sample-data`)
  await page.getByRole('button', { name: 'Every kind of trend' }).click()
  await page.getByRole('status').getByText('19 reports and 6 trends').waitFor()
})
afterAll(() => app.close())

const button = (name: string) => page.getByRole('button', { name, exact: true })

const choice = (name: string) => page.getByRole('checkbox', { name, exact: true })

/** What somebody gets who saves the document that was handed to the print dialog. */
async function saveFromDialog() {
  const html = await page.locator('iframe').getAttribute('srcdoc')
  const dialog = await page.context().newPage()
  await dialog.setContent(html!)
  const pages = await readPages(await dialog.pdf({ preferCSSPageSize: true }))
  await dialog.close()
  return pages
}

test('an allergy and all results reach the doctor on numbered pages', async () => {
  await page.goto(app.server.url)
  await page.getByRole('tab', { name: '我的' }).click()
  await page.getByText('个人基础信息').click()
  await page.getByLabel('药物过敏').fill('青霉素')
  await button('保存').click()
  await page.getByText('导出完整记录').click()
  await choice('全部').click()
  await page.getByText(/检验结果总表（全部/).waitFor()
  await button('生成 PDF').click()

  const pages = await saveFromDialog()
  expect(pages.some(({ text }) => text.includes('青霉素'))).toBe(true)
  expect(pages.find(({ isLandscape }) => isLandscape)!.text).toContain('检验结果总表')
  expect(pages.at(-1)!.text).toContain(`${pages.length}/${pages.length}`)
})

test('a summary needs consent, and the doctor reads it as the person left it', async () => {
  const asked: string[] = []
  page.on('request', (request) => asked.push(new URL(request.url()).pathname))
  const summaries = () => asked.filter((path) => path.startsWith('/summary/'))
  await page.goto(`${app.server.url}/export`)
  const summary = page.getByRole('switch', { name: '近期状况总结' })
  await summary.click()
  await button('暂不，先不生成').click()
  expect(await summary.isChecked()).toBe(false)
  expect(summaries()).toEqual([])

  await summary.click()
  await button('同意并生成摘要').click()
  await choice('用药体验').click()
  await page.getByRole('switch', { name: '复诊时想确认的重点' }).click()
  await button('生成 PDF').click()
  await page.getByLabel('摘要中的一条').first().fill('换药后好多了')
  await button('删除这条').last().click()
  await button('确认并生成 PDF').click()

  const text = (await saveFromDialog()).map((each) => each.text).join('')
  expect(text).toMatch(/青霉素[^]*换药后好多了/)
  expect(text).not.toContain('用药体验')
  expect(summaries()).toHaveLength(1)
})
