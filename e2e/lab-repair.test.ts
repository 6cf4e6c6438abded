import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { sampleReport } from '../dev-service/sample-report.ts'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'
import { signIn } from './sign-in.ts'

const email = 'mei@example.org'

let app: BrowserApp
let page: Page

beforeAll(async () => {
  app = await openBrowserApp()
  page = await (await app.newContext()).newPage()
})
afterAll(() => app.close())

const button = (name: string | RegExp) => page.getByRole('button', { name })

/** A report whose one line the service didn't know yet when it read it. */
async function saveReport(at: number, rawName: string, resultRaw: string) {
  const id = `r${at}`
  const { data, ...paper } = sampleReport(id, undefined, at)
  const line = { id: `${id}-1`, reportId: id, rawName, resultRaw, resultNumeric: Number(resultRaw) }
  const items = [{ ...line, unitRaw: 'mg/24h', verificationStatus: 'unverified' }]
  app.server.service.putPaper(email, { ...paper, data: { ...data, items } })
  await page.goto(`${app.server.url}/report/${id}`)
  await button('保存核对结果').click()
  await page.waitForURL('**/upload')
}

const openTrends = () => page.getByRole('tab', { name: '所有趋势' }).click()

test('one trend holds what was printed under two names, once the person has agreed to it', async () => {
  await signIn(page, app.server, email)
  await saveReport(0, '24H m-P', '310')
  await saveReport(1, 'Urine protein, 24 h', '280')
  await page.getByRole('tab', { name: '指标' }).click()
  await openTrends()
  await button('24H m-P，310').waitFor()
  await button('Urine protein, 24 h，280').waitFor()

  app.server.service.offerRepair(email)
  await page.reload()
  await button('看看新功能').click()
  await button('下一步').click()
  await button('下一步').click()
  const sent = page.waitForResponse('**/commit')
  await button('开始重新校对').click()
  await sent
  await page.reload()

  await button('查看趋势').click()
  await openTrends()
  await button('24小时尿蛋白定量，310').getByText('2 次记录').waitFor()
  expect(await button(/24H m-P|Urine protein/).count()).toBe(0)

  const nextWord = page.waitForResponse('**/lab-history-repairs/active')
  await page.reload()
  await nextWord
  await openTrends()
  await button('24小时尿蛋白定量，310').waitFor()
  expect(await page.getByText('整理完成').count()).toBe(0)
})
