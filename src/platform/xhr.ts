import { withinLimits } from '@/platform/exchange-limits'
import type { Http, HttpRequest, HttpResponse } from '@/platform/http.types'

type Form = Extract<HttpRequest['body'], { form: unknown }>['form']

/** The phone and the browser speak through the same XMLHttpRequest; only files get into a form differently. */
export function httpOverXhr(buildForm: (parts: Form) => Promise<FormData>): Http {
  return {
    async send(request) {
      const { body } = request
      const isForm = typeof body === 'object' && 'form' in body
      const content = isForm ? await buildForm(body.form) : body
      const headers = Object.entries(request.headers ?? {}).filter(
        ([name]) => !isForm || name.toLowerCase() !== 'content-type',
      )
      return withinLimits(request, 120_000, (stop) => exchange(request, headers, content, stop))
    },
  }
}

function exchange(
  { method, url, onUploadProgress }: HttpRequest,
  headers: [string, string][],
  body: string | Uint8Array | FormData | undefined,
  stop: AbortSignal,
): Promise<HttpResponse> {
  return new Promise((resolve, reject) => {
    const xhr = new XMLHttpRequest()
    xhr.open(method, url)
    xhr.withCredentials = false
    for (const [name, value] of headers) xhr.setRequestHeader(name, value)
    if (onUploadProgress) {
      xhr.upload.onprogress = ({ loaded, total }) =>
        onUploadProgress({ sentBytes: loaded, totalBytes: total })
    }
    xhr.onload = () =>
      resolve({
        status: xhr.status,
        headers: readHeaders(xhr.getAllResponseHeaders()),
        text: xhr.responseText,
      })
    xhr.onerror = () => reject(new Error('No answer'))
    xhr.onabort = () => reject(new Error('Stopped'))
    stop.addEventListener('abort', () => xhr.abort())
    xhr.send(body as XMLHttpRequestBodyInit | undefined)
  })
}

function readHeaders(lines: string | null): Record<string, string> {
  const headers: Record<string, string> = {}
  for (const line of (lines ?? '').split('\r\n')) {
    const colon = line.indexOf(':')
    if (colon > 0) headers[line.slice(0, colon).toLowerCase()] = line.slice(colon + 1).trim()
  }
  return headers
}
