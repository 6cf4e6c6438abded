import type { Page } from 'playwright-core'
import { afterAll, beforeAll, test } from 'vitest'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'
import { signIn } from './sign-in.ts'

let app: BrowserApp
let page: Page

beforeAll(async () => {
  app = await openBrowserApp()
  page = await (await app.newContext({ reducedMotion: 'no-preference' })).newPage()
})
afterAll(() => app.close())

const button = (name: string | RegExp) => page.getByRole('button', { name })

test('a metric of the person’s own, once starred, leads the list with its value', async () => {
  await signIn(page, app.server)
  await page.getByRole('tab', { name: '指标' }).click()
  for (const [name, value] of [
    ['晨起体温', '36.5'],
    ['体重', '52.4'],
  ] as const) {
    await button('添加自定义指标').click()
    await page.getByPlaceholder('例如：晨起体温').fill(name)
    await page.getByPlaceholder('输入这次的数值').fill(value)
    await button('创建指标').click()
    await button(`${name}，${value}`).waitFor()
  }

  await button('晨起体温').click()
  await button('收藏此趋势').click()
  await button('取消收藏此趋势').waitFor()
  await page.goto(`${app.server.url}/metrics?page=allTrends`)
  await page.getByText('收藏 · 1').waitFor()
  await button(/^(晨起体温|体重)，/)
    .first()
    .and(button('晨起体温，36.5'))
    .waitFor()
})
