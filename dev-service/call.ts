/*
 * Lets tests talk to the service through its `fetch`, with no network between them. `call` builds
 * a `Request` from a line such as "GET /reports" and gives back status, headers and parsed JSON;
 * forms go through `encodeForm` first.
 */
import type { Service } from './service.ts'

interface CallOptions {
  token?: string
  /**
   * A string is sent as it is, a form is encoded, and anything else but undefined becomes JSON.
   */
  body?: unknown
  /**
   * These come last and win over the headers that `call` sets itself.
   */
  headers?: Record<string, string>
}

/** One request of a test, as in `call(service, 'GET /auth/me', { token })`. */
export async function call(
  service: Pick<Service, 'fetch'>,
  request: string,
  { token, body, headers }: CallOptions = {},
) {
  const [method = '', path = ''] = request.split(' ')
  const form = body instanceof FormData ? await encodeForm(body) : undefined
  const response = await service.fetch(
    new Request(`http://localhost${path}`, {
      method,
      headers: {
        'Content-Type': 'application/json',
        ...form?.headers,
        ...(token && { Authorization: `Bearer ${token}` }),
        ...headers,
      },
      body:
        form?.content ??
        (body === undefined || typeof body === 'string' ? body : JSON.stringify(body)),
    }),
  )
  // An answer without content, such as a 204, has no JSON to parse and gives undefined.
  const text = await response.text()
  return {
    status: response.status,
    headers: response.headers,
    data: text === '' ? undefined : JSON.parse(text),
  }
}

/** With its length, which a request made in memory doesn't tell by itself. */
async function encodeForm(form: FormData) {
  // A `Response` picks the boundary and names it in its Content-Type. The length matters because
  // `readForm` answers 413 without one.
  const encoded = new Response(form)
  const content = await encoded.arrayBuffer()
  const headers = {
    'Content-Type': encoded.headers.get('Content-Type')!,
    'Content-Length': String(content.byteLength),
  }
  return { content, headers }
}
