import { expect, onTestFinished, test } from 'vitest'
import { openBrowserApp } from './browser-app.ts'

test('a photo follows wheel and fingers, and keeps its zoom until the screen is left', async () => {
  const app = await openBrowserApp()
  onTestFinished(app.close)
  const page = await (await app.newContext({ hasTouch: true })).newPage()
  await page.goto(`${app.server.url}/workshop/reports`)
  const open = () => page.getByRole('button', { name: 'tall' }).click()
  const close = () => page.getByRole('button', { name: '关闭' }).click()
  const readPlace = async () => {
    const { x, y, width } = (await page.locator('img').boundingBox())!
    return [x, y, width].map(Math.round)
  }

  await open()
  // As wide as the window, and from its beginning.
  await expect.poll(readPlace).toEqual([0, 76, 390])
  await page.mouse.move(195, 176)
  // As much as makes it twice as large.
  await page.mouse.wheel(0, -500 * Math.LN2)
  await expect.poll(readPlace).toEqual([-195, -24, 780])
  await close()
  await expect.poll(() => page.locator('img').count()).toBe(0)
  await open()
  await expect.poll(readPlace).toEqual([-195, -24, 780])

  const touchScreen = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...fingers: number[]) =>
    touchScreen.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: fingers.map((x, id) => ({ x, y: 400, id })),
    })
  await touch('touchStart', 100)
  await touch('touchStart', 100, 300)
  for (let x = 100; x <= 190; x += 10) await touch('touchMove', x, 400 - x)
  await touch('touchEnd')
  // Let go too small, it fills the window again.
  await expect.poll(async () => (await readPlace())[2]).toBe(390)
})
