import { expect, test, vi } from 'vitest'
// The phone's own versions, on dummies that answer as its libraries do.
import { codeOrigin } from '@/platform/code-origin.ts'
import { databases } from '@/platform/database.ts'
import { http } from '@/platform/http.ts'
import { network } from '@/platform/network.ts'

vi.mock('react-native', () => {
  const scriptURL = 'http://10.0.2.2:8081/index.bundle?platform=android&dev=true'
  return { TurboModuleRegistry: { getEnforcing: () => ({ getConstants: () => ({ scriptURL }) }) } }
})
vi.mock('expo-network', () => ({
  getNetworkStateAsync: async () => ({ isConnected: true, isInternetReachable: false }),
}))
vi.mock('expo-sqlite', () => ({ defaultDatabaseDirectory: '/data/SQLite' }))
vi.mock('expo-file-system', () => ({
  File: class {},
  Directory: class {
    exists = true
    list = () => ['ExpoSQLiteStorage', 'ana.db', 'ana.db-wal'].map((name) => ({ name }))
  },
}))

test('a development build finds the service on the machine that its script came from', () => {
  expect(codeOrigin.developmentHost).toBe('10.0.2.2:8081')
})

test('a connection counts also where the system cannot reach the address that it tests with', async () => {
  expect(await network.isOnline()).toBe(true)
})

test('the file of the key-value store is none of the databases', async () => {
  expect(await databases.list()).toEqual(['ana.db'])
})

test('no answer of the service is kept on the phone, and one that broke off is a failure', async () => {
  const sent: Record<string, string> = {}
  class PhoneRequest {
    upload = {}
    status = 200
    responseText = ''
    onload = () => {}
    open() {}
    setRequestHeader = (name: string, value: string) => void (sent[name] = value)
    getAllResponseHeaders = () => 'content-type: application/json\r\n'
    send = () => this.onload()
  }
  vi.stubGlobal('XMLHttpRequest', PhoneRequest)
  const answer = http.send({ method: 'GET', url: 'https://service.example/reports' })
  await expect(answer).rejects.toThrow('NETWORK_FAILED')
  expect(sent).toEqual({ 'Cache-Control': 'no-store' })
})
