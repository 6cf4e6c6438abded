import type { Page } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'
import { openBrowserApp } from './browser-app.ts'

type Place = [x: number, y: number]

/** A finger that goes from one place to another. */
async function drag(page: Page, [fromX, fromY]: Place, [toX, toY]: Place) {
  const touchScreen = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: object[]) =>
    touchScreen.send('Input.dispatchTouchEvent', { type, touchPoints: touchPoints as [] })
  await touch('touchStart', { x: fromX, y: fromY })
  for (let step = 1; step <= 20; step += 1) {
    const share = step / 20
    await touch('touchMove', {
      x: fromX + (toX - fromX) * share,
      y: fromY + (toY - fromY) * share,
    })
  }
  await touch('touchEnd')
}

test('a finger scrolls the page from a chart, follows its values, and finds all of them', async () => {
  const app = await openBrowserApp()
  onTestFinished(app.close)
  const page = await (await app.newContext({ hasTouch: true })).newPage()
  await page.goto(`${app.server.url}/workshop/line-charts`)
  const chart = page.getByRole('region', { name: '40', exact: true })
  const invitation = chart.getByText('点按或滑动查看每次详情')
  await invitation.scrollIntoViewIfNeeded()
  /** Where the chart comes to rest. */
  async function findPlace(): Promise<Place> {
    const { x, y } = (await chart.boundingBox())!
    await page.waitForTimeout(200)
    return (await chart.boundingBox())!.y === y ? [x, y] : findPlace()
  }

  const [, before] = await findPlace()
  await drag(page, [150, before + 130], [165, before + 10])
  const [x, y] = await findPlace()
  expect(y).toBeLessThan(before - 60)
  expect(await invitation.isVisible()).toBe(true)

  // It drifts downwards, as a thumb does, to the right edge of the chart.
  await drag(page, [x + 60, y + 80], [x + 330, y + 180])
  await chart.getByText('2026/03/07').waitFor()
  expect(await findPlace()).toEqual([x, y])

  await chart.getByRole('button', { name: '全部 40 次' }).click()
  const viewer = page.getByRole('dialog')
  await viewer.getByText('左右滑动查看全部 40 个点').waitFor()
  const strip = viewer.locator('svg').filter({ hasText: '2026' }).last()
  const findNewest = async () => (await strip.boundingBox())!.x
  const newest = await findNewest()
  // A mouse moves the strip with its button held, and that selects nothing.
  await page.mouse.move(100, 160)
  await page.mouse.down()
  await page.mouse.move(220, 160, { steps: 5 })
  await page.mouse.up()
  await expect.poll(findNewest).toBeCloseTo(newest + 120, 0)
  expect(await viewer.getByRole('button', { name: '查看原始报告' }).count()).toBe(0)
  await viewer.getByRole('button', { name: /3月7日/ }).click()
  await page.getByText('采集 2026/03/07').waitFor()
})
