import type { BrowserContext, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { cameraPhoto, secrets } from '../src/platform/camera-photo.fixture.ts'
import { startPeer } from '../src/platform/test-peer.node.ts'
import type { PlatformChecks } from '../src/workshop/platform.tsx'
import { type BrowserApp, openBrowserApp } from './browser-app.ts'

declare const checks: PlatformChecks

let app: BrowserApp
let context: BrowserContext
let page: Page

async function openPage(page: Page) {
  await page.goto(`${app.server.url}/workshop/platform`)
  await page.waitForFunction(() => 'checks' in globalThis)
}

beforeAll(async () => {
  app = await openBrowserApp()
  context = await app.newContext()
  page = await context.newPage()
  await openPage(page)
})

afterAll(() => app.close())

test('the browser keeps files as the phone does', async () => {
  const { results, expected } = await page.evaluate(() => checks.runFileCases())
  expect(results).toEqual(expected)
})

test('the browser speaks HTTP as the phone does', async () => {
  const peer = await startPeer()
  const { results, expected } = await page.evaluate(
    ([url, silentUrl]) => checks.runHttpCases(url!, silentUrl!),
    [peer.url, peer.silentUrl],
  )
  await peer.close()
  expect(results).toEqual(expected)
})

test('a day is picked in the browser’s own calendar, or none', async () => {
  const pick = () => page.evaluate(() => checks.dateDialog.pickDay('2024-03-05', '2024-03-20'))
  const picked = pick()
  await page.locator('input[type=date]').fill('2024-03-07')
  expect(await picked).toBe('2024-03-07')

  const closed = pick()
  await page.locator('input[type=date]').waitFor({ state: 'attached' })
  await page.mouse.click(5, 5)
  expect(await closed).toBeNull()
  expect(await page.locator('input[type=date]').count()).toBe(0)
})

test.each(['ignoreRepeated', 'ignoreAll'] as const)(
  'a press that has begun counts, the next one no more: %s',
  async (kind) => {
    const pressed = await context.newPage()
    await openPage(pressed)
    await pressed.evaluate(() => {
      const target = document.createElement('input')
      target.style.cssText = 'position: fixed; inset: 0'
      target.onclick = () => (target.value += 'x')
      document.body.append(target)
    })
    const presses = () => pressed.locator('input').inputValue()
    await pressed.mouse.move(200, 200)
    await pressed.mouse.down()
    await pressed.evaluate((kind) => checks.pressGuard[kind](60_000), kind)
    await pressed.mouse.up()
    expect(await presses()).toBe('x')
    await pressed.mouse.click(200, 200)
    expect(await presses()).toBe('x')
    await pressed.close()
  },
)

test('secrets outlast a reload, and no script can read them in the browser’s storage', async () => {
  await page.evaluate(() => checks.secureStore.set('token', 'eyJhbGciOi'))
  await openPage(page)
  expect(await page.evaluate(() => checks.secureStore.get('token'))).toBe('eyJhbGciOi')

  const stored = await page.evaluate(async () => {
    const settle = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve) => (request.onsuccess = () => resolve(request.result)))
    const database = await settle(indexedDB.open('orivane-secrets'))
    const read = (name: string) => settle(database.transaction(name).objectStore(name).getAll())
    const [key] = (await read('keys')) as CryptoKey[]
    const [secret] = (await read('secrets')) as { data: ArrayBuffer }[]
    database.close()
    return {
      isReadable: key!.extractable,
      text: new TextDecoder().decode(secret!.data),
      plain: JSON.stringify({ ...localStorage, ...sessionStorage }),
    }
  })
  expect(stored.isReadable).toBe(false)
  expect(stored.text + stored.plain).not.toContain('eyJ')

  await page.evaluate(() => checks.secureStore.remove('token'))
  expect(await page.evaluate(() => checks.secureStore.get('token'))).toBeNull()
})

test('secrets stay in memory where the browser refuses to store them', async () => {
  const strict = await context.newPage()
  await strict.addInitScript(() => {
    indexedDB.open = () => {
      throw new DOMException('Refused', 'SecurityError')
    }
  })
  await openPage(strict)
  const read = () => strict.evaluate(() => checks.secureStore.get('token'))
  await strict.evaluate(() => checks.secureStore.set('token', 'eyJhbGciOi'))
  expect(await read()).toBe('eyJhbGciOi')
  await openPage(strict)
  expect(await read()).toBeNull()
  await strict.close()
})

test('a picked picture becomes a local file that a view can show', async () => {
  const photo = { name: 'Lab.PNG', mimeType: 'image/png', buffer: await page.screenshot() }
  const text = { name: 'a.png', mimeType: 'image/png', buffer: Buffer.from('no picture') }

  const choosing = page.waitForEvent('filechooser')
  const picking = page.evaluate(() => checks.imagePicker.pickFromLibrary({ limit: 2 }))
  await (await choosing).setFiles([photo, photo, photo])
  const images = await picking
  expect(images).toHaveLength(2)
  expect(images[0]).toMatchObject(page.viewportSize()!)
  expect(images[0]!.uri).toMatch(/^file:\/\/\/.*\.png$/)

  const views = await page.evaluate(async (uri) => {
    const { files } = checks
    const addresses = [await files.toViewUri(uri), await files.toViewUri(uri)]
    const image = new Image()
    image.src = addresses[0]!
    await image.decode()
    await files.writeText(uri, 'changed')
    return { addresses, width: image.naturalWidth, later: await files.toViewUri(uri) }
  }, images[0]!.uri)
  expect(views.addresses[1]).toBe(views.addresses[0])
  expect(views.later).not.toBe(views.addresses[0])
  expect(views.width).toBe(page.viewportSize()!.width)

  const choosingText = page.waitForEvent('filechooser')
  const failing = page.evaluate(() =>
    checks.imagePicker.pickFromLibrary({ limit: 1 }).then(String, String),
  )
  await (await choosingText).setFiles([text])
  expect(await failing).toContain('Failed to read picked image')
})

test('a photo from a camera stands upright, and its notes stay behind', async () => {
  const choosing = page.waitForEvent('filechooser')
  const picking = page.evaluate(() => checks.imagePicker.pickFromLibrary({ limit: 1 }))
  const buffer = Buffer.from(await cameraPhoto())
  await (await choosing).setFiles([{ name: 'photo.heic', mimeType: 'image/heic', buffer }])
  const [photo] = await picking
  const takenAt = new Date('2024-03-05T10:11:12').toISOString()
  expect(photo).toMatchObject({ width: 20, height: 40, takenAt })

  const { small, kept, corner } = await page.evaluate(async (uri) => {
    const { files, pictures } = checks
    const small = await pictures.toJpeg(uri, { quality: 0.8, maxWidth: 10 })
    const jpeg = (await files.readBytes(small.uri)) as Uint8Array<ArrayBuffer>
    const bitmap = await createImageBitmap(new Blob([jpeg]))
    const context = new OffscreenCanvas(10, 20).getContext('2d')!
    context.drawImage(bitmap, 0, 0)
    return {
      small,
      kept: String.fromCharCode(...(await files.readBytes(uri))),
      corner: [...context.getImageData(1, 1, 1, 1).data],
    }
  }, photo!.uri)
  expect(small).toMatchObject({ width: 10, height: 20 })
  expect(corner[0]).toBeGreaterThan(200)
  for (const secret of secrets) expect(kept).not.toContain(secret)
})
