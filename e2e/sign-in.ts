import type { Page } from 'playwright-core'
import type { WebServer } from '../scripts/web-server.ts'

/** Signs in with a code, passes by the introduction, accepts the disclaimer and ends on the Today tab. */
export async function signIn(page: Page, server: WebServer, email = 'mei@example.org') {
  await enterCode(page, server, email)
  await page.getByRole('button', { name: '好的' }).click()
  await page.getByRole('button', { name: '跳过' }).click()
  await page.getByRole('button', { name: '我已了解，开始使用' }).click()
  await page.getByRole('tab', { name: '今日' }).waitFor()
}

/** Signs in with a code from the first screen on. */
export async function enterCode(page: Page, server: WebServer, email = 'mei@example.org') {
  await page.goto(server.url)
  await page.getByText('用邮箱验证码登录').click()
  await page.getByRole('textbox').fill(email)
  await page.getByText('获取验证码').click()
  await page.getByText(`已发送至 ${email}`).waitFor()
  await page.getByRole('textbox').fill(server.service.lastSignInCode(email))
  await page.getByText('验证并继续').click()
}
