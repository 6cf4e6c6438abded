import { afterAll, expect, test } from 'vitest'
import { httpCases } from '@/platform/http.cases'
import { outcome } from '@/platform/test-case'
import { startPeer } from '@/platform/test-peer.node'

const peer = await startPeer()
afterAll(peer.close)

test.each(httpCases(peer.url, peer.silentUrl))('http: $name', async (line) => {
  expect(await outcome(line)).toEqual(line.gives)
})
