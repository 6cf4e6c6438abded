import type { Locator, Page } from 'playwright-core'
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

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })

/** The list as it is stored, not as the screen remembers it. */
async function expectList(...names: string[]) {
  async function readList() {
    await page.goto(`${app.server.url}/meds`)
    await page.getByText(/当前服用 \d+ 种药/).waitFor()
    const handles = await page.getByRole('button', { name: /^调整.+的顺序$/ }).all()
    const labels = await Promise.all(handles.map((handle) => handle.getAttribute('aria-label')))
    return labels.map((label) => label!.slice(2, -3))
  }
  await expect.poll(readList).toEqual(names)
}

async function save(name: string) {
  await button(name).click()
  await page.waitForURL('**/meds')
}

async function dragWithMouse(from: Locator, x: number, y: number) {
  const box = (await from.boundingBox())!
  const start = [box.x + box.width / 2, box.y + box.height / 2] as const
  await page.mouse.move(...start)
  await page.mouse.down()
  await page.mouse.move(start[0] + x, start[1] + y, { steps: 10 })
  await page.mouse.up()
}

test('medicines are added, changed, moved and deleted, and stay so after a reload', async () => {
  await signIn(page, app.server)
  await expectList()

  await button('+ 添加药物').click()
  await page.getByLabel('药物名称').fill('qlk')
  await button('填入药物名称：羟氯喹').click()
  await page.getByRole('radio', { name: /^每周/ }).click()
  await page.getByRole('checkbox', { name: '周五' }).click()
  await button('增加晚上用量').last().click()
  await button('选择用量，当前1¼片').click()
  await button('2½片').click()
  await button('确认2½片').click()
  await save('保存')
  await expectList('羟氯喹')
  for (const part of ['每周一·三', '按天不同', '2 次/服药日']) await page.getByText(part).waitFor()

  await button('+ 添加药物').click()
  await page.getByLabel('药物名称').fill('叶酸')
  await save('保存')
  await expectList('羟氯喹', '叶酸')

  await button('叶酸').click()
  await page.getByLabel('规格').fill('5mg')
  await button('第 2 次时间，20:00').click()
  await button('21时').click()
  await button('确认时间21:00').click()
  await save('保存修改')
  await expectList('羟氯喹', '叶酸')
  await page.getByText('叶酸 5mg').waitFor()
  await page.getByText('08:00 · 21:00').waitFor()

  await dragWithMouse(button('调整叶酸的顺序'), 0, -150)
  // The form reads the record once the new order is written there.
  await button('叶酸').click()
  await page.getByLabel('规格').waitFor()
  await expectList('叶酸', '羟氯喹')

  await dragWithMouse(button('叶酸'), 80, 5)
  await button('删除叶酸').click()
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await page.getByText('当前服用 1 种药').waitFor()
  await expectList('羟氯喹')
})
