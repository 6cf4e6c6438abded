import type { FormPart, HttpRequest } from '@/platform/http.types'

export function isForm(body: unknown): body is { form: readonly FormPart[] } {
  return typeof body === 'object' && body !== null && 'form' in body && Array.isArray(body.form)
}

/** A form writes its own "Content-Type". Whatever else has a body needs one, or the phone refuses to send it. */
export function outgoingHeaders({ headers, body }: HttpRequest): Record<string, string> {
  const outgoing = { ...headers }
  const type = Object.keys(outgoing).find((name) => name.toLowerCase() === 'content-type')
  if (type && isForm(body)) delete outgoing[type]
  if (!type && body !== undefined && !isForm(body)) {
    outgoing['Content-Type'] =
      typeof body === 'string' ? 'text/plain;charset=UTF-8' : 'application/octet-stream'
  }
  return outgoing
}
