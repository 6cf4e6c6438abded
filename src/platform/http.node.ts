import { text } from 'node:stream/consumers'
import { withinLimits } from '@/platform/exchange-limits'
import { exchange, plainHeaders } from '@/platform/exchange.node'
import { files } from '@/platform/files'
import type { FormPart, Http } from '@/platform/http.types'
import { random } from '@/platform/random'
import { isForm, outgoingHeaders } from '@/platform/request-headers'

export const http: Http = {
  async send(request) {
    const { method, url, body, onUploadProgress } = request
    const boundary = random.uuid()
    const content = isForm(body)
      ? await encodeForm(body.form, boundary)
      : typeof body === 'string'
        ? new TextEncoder().encode(body)
        : body
    const headers = outgoingHeaders(request)
    if (isForm(body)) headers['Content-Type'] = `multipart/form-data; boundary=${boundary}`

    return withinLimits(request, 120_000, async (stop) => {
      const answer = await exchange(
        { method, url: new URL(url), headers, body: content, onUploadProgress },
        stop,
      )
      return {
        status: answer.statusCode ?? 0,
        headers: plainHeaders(answer),
        text: await text(answer),
      }
    })
  },
}

async function encodeForm(parts: readonly FormPart[], boundary: string): Promise<Uint8Array> {
  const quote = (name: string) =>
    `"${name.replace(/["\r\n]/g, (character) => encodeURIComponent(character))}"`
  const pieces: (string | Uint8Array)[] = []
  for (const part of parts) {
    pieces.push(`--${boundary}\r\nContent-Disposition: form-data; name=${quote(part.name)}`)
    if ('value' in part) pieces.push('\r\n\r\n', part.value)
    else {
      pieces.push(`; filename=${quote(part.fileName)}\r\nContent-Type: ${part.contentType}\r\n\r\n`)
      pieces.push(await files.readBytes(part.fileUri))
    }
    pieces.push('\r\n')
  }
  return Buffer.concat([...pieces, `--${boundary}--\r\n`].map((piece) => Buffer.from(piece)))
}
