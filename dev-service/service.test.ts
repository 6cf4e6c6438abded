/*
 * Checks the service from outside: which paths it claims beside the app's pages, how it refuses
 * bad requests, how it treats pages from other origins and what it says of releases and
 * announcements by default. Tests that send requests start a service of their own, which is closed
 * when the test ends, so no account or code carries over. Some go through a real port with fetch,
 * the others through the call helper.
 */
import { readdirSync } from 'node:fs'
import { expect, onTestFinished, test } from 'vitest'
import { call } from './call.ts'
import { isServicePath, startService, type ServiceOptions } from './service.ts'

/**
 * Call it only inside a running test, since the closing is tied to that test; it then happens
 * after a failure too.
 */
async function start(options?: ServiceOptions) {
  const service = await startService(options)
  onTestFinished(service.close)
  return service
}

test('leaves every page of the app to the app', () => {
  // Turns route files into paths: "(tabs)/index.tsx" loses its group and its index and becomes
  // "/", and "record/index.tsx" becomes "/record". Layouts are left out because they are no pages
  // by themselves.
  const pages = readdirSync('src/routes', { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.tsx') && !file.includes('_layout'))
    .map((file) => `/${file.replace(/\([^)]*\)\//g, '').replace(/(\/?index)?\.tsx$/, '')}`)
  // Without this, a filter that matches no file would let the next check pass on an empty list.
  expect(pages).not.toHaveLength(0)
  expect(pages.filter((page) => isServicePath(page))).toEqual([])
})

// "/upload" changes sides with the method. "/cloud-backup-history" begins like the service's
// "/cloud-backup" but stays with the app, because a prefix counts only up to a slash.
test.for<[path: string, method: string, ofService: boolean]>([
  ['/auth/me', 'GET', true],
  ['/reports/17/extraction', 'GET', true],
  ['/upload', 'POST', true],
  ['/upload', 'GET', false],
  ['/upload/queue-status/17', 'GET', true],
  ['/cloud-backup-history', 'GET', false],
  ['/assets/fonts/a.ttf', 'GET', false],
])('knows whose path %s is for %s', ([path, method, ofService]) => {
  expect(isServicePath(path, method)).toBe(ofService)
})

/**
 * A stream has no length known beforehand, so the request carries no Content-Length and the
 * service has to count while it reads. Node's fetch refuses a stream as body without duplex
 * "half".
 */
const inPieces = (...texts: string[]) => ({ body: new Blob(texts).stream(), duplex: 'half' })
const json = { 'Content-Type': 'application/json' }
/**
 * Well-formed and with the right field, so that size alone can be the reason for refusing it.
 */
const large = JSON.stringify({ refreshToken: 'x'.repeat(1_000_000) })

// BODY_INVALID is for what is no JSON object, and that includes "null" although it parses;
// FIELD_INVALID is for an object with a wrong field. The foreign origin begins with "localhost" on
// purpose: a check of the beginning instead of the whole host name would let it in.
test.for<[name: string, path: string, init: RequestInit, status: number, code: string]>([
  ['no token', '/auth/me', {}, 401, 'SIGNED_OUT'],
  ['an unknown token', '/auth/me', { headers: { Authorization: 'Bearer x' } }, 401, 'SIGNED_OUT'],
  ['an unknown path', '/observations/17', {}, 404, 'NOT_FOUND'],
  [
    'broken JSON',
    '/auth/refresh',
    { method: 'POST', body: '{"a', headers: json },
    400,
    'BODY_INVALID',
  ],
  [
    'no object',
    '/auth/refresh',
    { method: 'POST', body: 'null', headers: json },
    400,
    'BODY_INVALID',
  ],
  ['no body', '/auth/refresh', { method: 'POST' }, 400, 'BODY_INVALID'],
  [
    'a field of the wrong kind',
    '/auth/refresh',
    { method: 'POST', body: '{"refreshToken":1}', headers: json },
    400,
    'FIELD_INVALID',
  ],
  [
    'an address that is none',
    '/auth/email/request-code',
    { method: 'POST', body: '{"email":"mei@example"}', headers: json },
    400,
    'FIELD_INVALID',
  ],
  [
    'a large body',
    '/auth/refresh',
    { method: 'POST', body: large, headers: json },
    413,
    'BODY_TOO_LARGE',
  ],
  [
    'a large body of unknown length',
    '/auth/refresh',
    { method: 'POST', headers: json, ...inPieces(large) },
    413,
    'BODY_TOO_LARGE',
  ],
  [
    'a page from elsewhere',
    '/announcements/current',
    { headers: { Origin: 'https://localhost.example.org' } },
    403,
    'ORIGIN_REFUSED',
  ],
])('refuses %s', async ([, path, init, status, code]) => {
  const { url } = await start()
  const response = await fetch(url + path, init)
  expect(response.status).toBe(status)
  // Demands exactly these two fields, so an error that carried anything more would fail here.
  expect(await response.json()).toEqual({ code, message: expect.any(String) })
})

// The text is cut between key and value, so neither piece is JSON by itself.
test('reads a body that comes in pieces', async () => {
  const { url, lastSignInCode } = await start()
  const response = await fetch(`${url}/auth/email/request-code`, {
    method: 'POST',
    headers: json,
    ...inPieces('{"email":', '"mei@example.org"}'),
  })
  expect(response.status).toBe(204)
  expect(lastSignInCode('mei@example.org')).toMatch(/^\d{6}$/)
})

test('lets the app call it from another local port, errors included', async () => {
  const service = await start()
  const headers = { Origin: 'http://localhost:8081' }
  // Plays the preflight that a browser sends before a DELETE or a header of the app's own; it
  // carries no token and must succeed without one.
  const asked = await call(service, 'OPTIONS /auth/me', {
    headers: {
      ...headers,
      'Access-Control-Request-Method': 'DELETE',
      'Access-Control-Request-Headers': 'authorization,x-orivane-platform',
    },
  })
  expect(asked.headers.get('access-control-allow-methods')).toContain('DELETE')
  expect(asked.headers.get('access-control-allow-headers')).toContain('x-orivane-platform')
  // A browser hides an answer without this header from the page, so the app could not tell a 401
  // from a lost connection.
  const refused = await call(service, 'GET /auth/me', { headers })
  expect(refused.status).toBe(401)
  expect(refused.headers.get('access-control-allow-origin')).toBe('http://localhost:8081')
})

test('offers no newer release and announces nothing by itself', async () => {
  const seen: string[] = []
  const service = await start({ onRequest: ({ method, url }) => seen.push(`${method} ${url}`) })
  const release = await call(service, 'GET /app-releases/android/current')
  expect(release.data).toMatchObject({ available: true, latestVersionCode: 1 })
  const announcements = await call(service, 'GET /announcements/current?language=en')
  expect(announcements.data).toEqual({ dialog: null, banner: null })
  expect(seen).toEqual([
    'GET http://localhost/app-releases/android/current',
    'GET http://localhost/announcements/current?language=en',
  ])
})
