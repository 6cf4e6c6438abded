import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { buffer } from 'node:stream/consumers'

type Answer = (request: IncomingMessage, response: ServerResponse) => void | Promise<void>

const answers: Record<string, Answer> = {
  '/refused': (_, response) =>
    void response.writeHead(429, { 'Retry-After': '7' }).end('{"code":"TOO_MANY"}'),
  async '/echo'(request, response) {
    const body = (await buffer(request)).toString()
    const { authorization = null, 'content-type': type } = request.headers
    response.end(JSON.stringify({ method: request.method, type, authorization, body }))
  },
  async '/form'(request, response) {
    const headers = { 'content-type': request.headers['content-type'] ?? '' }
    const form = await new Response(await buffer(request), { headers }).formData()
    // React Native's types know a poorer form than Node has.
    const parts = new Map(form as unknown as Iterable<[string, string | File]>)
    const photo = parts.get('photo') as File
    const last = new Uint8Array(await photo.arrayBuffer()).at(-1)
    const told = { kind: parts.get('kind'), photo: [photo.name, photo.type, photo.size, last] }
    response.end(JSON.stringify(told))
  },
  '/photo': (_, response) =>
    void response.writeHead(200, { 'X-Content-SHA256': 'abc' }).end(Buffer.alloc(50_000, 1)),
  '/dropped'(_, response) {
    response.writeHead(200, { 'Content-Length': 1000 }).write('only the beginning')
    setTimeout(() => response.destroy(), 50)
  },
  '/endless': (_, response) => void response.writeHead(200).write('and so on'),
}

async function listen(answer: Answer): Promise<{ url: string; close(): Promise<void> }> {
  const server = createServer((request, response) => {
    // Pages of another origin may ask it anything, as the browser's check does.
    response.setHeader('Access-Control-Allow-Origin', '*')
    response.setHeader('Access-Control-Allow-Headers', 'authorization, content-type')
    response.setHeader('Access-Control-Allow-Methods', 'GET, POST, PATCH')
    response.setHeader('Access-Control-Expose-Headers', 'retry-after, x-content-sha256')
    if (request.method === 'OPTIONS') response.end()
    else void answer(request, response)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close() {
      server.closeAllConnections()
      return new Promise((resolve) => server.close(() => resolve()))
    },
  }
}

/** A server that misbehaves on request, with a second one as the stranger it redirects to. */
export async function startPeer() {
  const stranger = await listen(answers['/echo']!)
  const redirects: Record<string, string> = { '/moved': '/echo', '/moved-away': stranger.url }
  const peer = await listen((request, response) => {
    const path = request.url ?? ''
    const location = redirects[path]
    if (location) return void response.writeHead(302, { location }).end()
    return answers[path]!(request, response)
  })
  const silent = await listen(() => {})
  await silent.close()
  return {
    url: peer.url,
    silentUrl: silent.url,
    close: () => Promise.all([peer.close(), stranger.close()]),
  }
}
