import { expect, it } from 'vitest'
import { resolveApiBaseUrl } from '@/account/service-address'

it.each([
  [' https://service.example/ ', false, null, 'https://service.example'],
  ['http://127.0.0.1:8080', false, null, 'http://127.0.0.1:8080'],
  ['http://192.168.1.20:3100', true, null, 'http://192.168.1.20:3100'],
  ['', true, '192.168.1.20:8081', 'http://192.168.1.20:3100'],
  [undefined, true, null, 'http://localhost:3100'],
  [' ', false, '192.168.1.20:8081', expect.stringMatching(/^https:\/\/[^/]+$/)],
])('for %j (development: %j, loaded from %j) it is %s', (configured, isDev, host, address) => {
  expect(resolveApiBaseUrl(configured, isDev, host)).toEqual(address)
})

it('never sends tokens in the open over a network in a release', () => {
  const resolve = () => resolveApiBaseUrl('http://service.example', false, null)
  expect(resolve).toThrow('SERVICE_ADDRESS_NOT_SECURE')
})
