import { request as requestPlain, type IncomingMessage } from 'node:http'
import { request as requestSecure } from 'node:https'
import type { HttpRequest } from '@/platform/http.types'

export interface Exchange {
  method: HttpRequest['method']
  url: URL
  headers: Record<string, string>
  body?: Uint8Array
  onUploadProgress?: HttpRequest['onUploadProgress']
}

/** Sends a request and follows redirects, as a phone and a browser do, up to the answer's first byte. */
export async function exchange(
  outgoing: Exchange,
  stop: AbortSignal,
  redirects = 5,
): Promise<IncomingMessage> {
  const answer = await sendOnce(outgoing, stop)
  const { statusCode = 0 } = answer
  const { location } = answer.headers
  if (!location || ![301, 302, 303, 307, 308].includes(statusCode)) return answer
  if (redirects === 0) throw new Error('Too many redirects')
  answer.resume()

  const url = new URL(location, outgoing.url)
  const isStranger = url.origin !== outgoing.url.origin
  const becomesGet = statusCode === 303 || (statusCode < 303 && outgoing.method === 'POST')
  const dropped = [
    ...(isStranger ? ['authorization'] : []),
    ...(becomesGet ? ['content-type'] : []),
  ]
  const headers = Object.fromEntries(
    Object.entries(outgoing.headers).filter(([name]) => !dropped.includes(name.toLowerCase())),
  )
  const next: Exchange = becomesGet
    ? { method: 'GET', url, headers }
    : { ...outgoing, url, headers }
  return exchange(next, stop, redirects - 1)
}

async function sendOnce(
  { method, url, headers, body, onUploadProgress }: Exchange,
  stop: AbortSignal,
): Promise<IncomingMessage> {
  const send = url.protocol === 'https:' ? requestSecure : requestPlain
  const request = send(url, {
    method,
    agent: false,
    headers: body ? { ...headers, 'content-length': String(body.length) } : headers,
  })
  stop.addEventListener('abort', () => request.destroy(new Error('Stopped')))
  const answer = new Promise<IncomingMessage>((resolve, reject) => {
    request.on('response', resolve)
    request.on('error', reject)
  })
  if (body) void upload(body)
  else request.end()
  return answer

  async function upload(bytes: Uint8Array) {
    for (let sent = 0; sent < bytes.length && !request.destroyed;) {
      const piece = bytes.subarray(sent, sent + 65_536)
      await new Promise((written) => request.write(piece, written))
      sent += piece.length
      onUploadProgress?.({ sentBytes: sent, totalBytes: bytes.length })
    }
    request.end()
  }
}

export function plainHeaders(answer: IncomingMessage): Record<string, string> {
  return Object.fromEntries(
    Object.entries(answer.headersDistinct).map(([name, values = []]) => [name, values.join(', ')]),
  )
}
