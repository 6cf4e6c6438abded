import { withinLimits } from '@/platform/exchange-limits'
import type { FormPart, Http, HttpRequest, HttpResponse } from '@/platform/http.types'
import { isForm, outgoingHeaders } from '@/platform/request-headers'

/**
 * The phone and the browser speak through the same XMLHttpRequest. Files get into a form differently, and a
 * place may have headers that go with every request.
 */
export function httpOverXhr(
  buildForm: (parts: readonly FormPart[]) => Promise<FormData>,
  placeHeaders: Record<string, string> = {},
): Http {
  return {
    async send(request) {
      const { body } = request
      const content = isForm(body) ? await buildForm(body.form) : body
      const headers = { ...outgoingHeaders(request), ...placeHeaders }
      return withinLimits(request, 120_000, (stop) => exchange(request, headers, content, stop))
    },
  }
}

function exchange(
  { method, url, onUploadProgress }: HttpRequest,
  headers: Record<string, string>,
  body: string | Uint8Array | FormData | undefined,
  stop: AbortSignal,
): Promise<HttpResponse> {
  return new Promise((resolve, reject) => {
    const xhr = new XMLHttpRequest()
    xhr.open(method, url)
    xhr.withCredentials = false
    for (const [name, value] of Object.entries(headers)) xhr.setRequestHeader(name, value)
    if (onUploadProgress) {
      xhr.upload.onprogress = ({ loaded, total }) =>
        onUploadProgress({ sentBytes: loaded, totalBytes: total })
    }
    xhr.onload = () => {
      const answer = {
        status: xhr.status,
        headers: readHeaders(xhr.getAllResponseHeaders()),
        text: xhr.responseText,
      }
      if (isCutOff(method, answer)) reject(new Error('Only the beginning of an answer'))
      else resolve(answer)
    }
    xhr.onerror = () => reject(new Error('No answer'))
    xhr.ontimeout = () => reject(new Error('Timed out'))
    xhr.onabort = () => reject(new Error('Stopped'))
    stop.addEventListener('abort', () => xhr.abort())
    xhr.send(body as XMLHttpRequestBodyInit | undefined)
  })
}

/** The phone calls an answer whole, and empty, when it broke off with an error that has no words. */
const isCutOff = (method: string, { status, headers, text }: HttpResponse) =>
  method === 'GET' && status === 200 && text === '' && headers['content-length'] !== '0'

function readHeaders(lines: string | null): Record<string, string> {
  const headers: Record<string, string> = {}
  for (const line of (lines ?? '').split('\r\n')) {
    const colon = line.indexOf(':')
    if (colon > 0) headers[line.slice(0, colon).toLowerCase()] = line.slice(colon + 1).trim()
  }
  return headers
}
