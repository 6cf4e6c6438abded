import { expect, onTestFinished, test } from 'vitest'
import { startService, type ServiceOptions } from './service.ts'

async function start(options?: ServiceOptions) {
  const service = await startService(options)
  onTestFinished(service.close)
  const { accessToken, refreshToken } = service.signIn('mei@example.org')
  return {
    service,
    get: (path: string, method = 'GET') =>
      fetch(service.url + path, { method, headers: { Authorization: `Bearer ${accessToken}` } }),
    renew: () =>
      fetch(`${service.url}/auth/refresh`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify({ refreshToken }),
      }),
  }
}

test('answers in place of the service, one steering after the other', async () => {
  const { service, get } = await start()
  service.steer({
    path: '/auth/me',
    times: 2,
    answer: { status: 426, body: { code: 'APP_TOO_OLD' }, headers: { 'Retry-After': '7' } },
  })
  service.steer({ path: '/auth/*', method: 'GET', answer: { status: 502, body: '<h1>Bad</h1>' } })

  const first = await get('/auth/me')
  expect([first.status, first.headers.get('retry-after'), await first.json()]).toEqual([
    426,
    '7',
    { code: 'APP_TOO_OLD' },
  ])
  expect((await get('/auth/me')).status).toBe(426)
  const third = await get('/auth/me')
  expect([third.status, await third.text()]).toEqual([502, '<h1>Bad</h1>'])
  expect((await get('/announcements/current')).status).toBe(200)
  service.resetSteering()
  expect((await get('/auth/me')).status).toBe(200)
})

test('drops a request before the service has seen it', async () => {
  const { service, get } = await start()
  service.steer({ path: '/auth/me', method: 'DELETE', times: 1, drop: 'request' })
  await expect(get('/auth/me', 'DELETE')).rejects.toThrow('fetch failed')
  expect((await get('/auth/me')).status).toBe(200)
})

test('drops an answer when the service has done its work', async () => {
  const { service, get } = await start()
  service.steer({ path: '/auth/me', times: 1, drop: 'answer' })
  await expect(get('/auth/me', 'DELETE')).rejects.toThrow('fetch failed')
  expect((await get('/auth/me')).status).toBe(401)
})

test('is slow, and closes all the same', async () => {
  const arrived: (() => void)[] = []
  const { service, get, renew } = await start({ onRequest: () => arrived.pop()?.() })
  service.steer({ path: '/auth/me', times: 1, delayMs: 100 })
  const started = performance.now()
  expect((await get('/auth/me')).status).toBe(200)
  expect(performance.now() - started).toBeGreaterThan(95)

  service.steer({ path: '/auth/refresh', delayMs: 60_000 })
  const arrival = new Promise<void>((resolve) => arrived.push(resolve))
  const lost = renew().catch((error: unknown) => error)
  await arrival
  await service.close()
  expect(await lost).toBeInstanceOf(TypeError)
})

test('can be steered over HTTP only where that was asked for', async () => {
  const steering = { path: '/*', answer: { status: 503 } }
  const steer = (url: string) =>
    fetch(`${url}/steering`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(steering),
    })

  const closed = await start()
  expect((await steer(closed.service.url)).status).toBe(404)
  expect((await closed.get('/auth/me')).status).toBe(200)

  const open = await start({ steering: true })
  expect((await steer(open.service.url)).status).toBe(204)
  expect((await open.get('/auth/me')).status).toBe(503)
  expect((await open.get('/steering', 'DELETE')).status).toBe(204)
  expect((await open.get('/auth/me')).status).toBe(200)
})
