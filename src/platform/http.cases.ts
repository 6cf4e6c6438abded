import { files } from '@/platform/files'
import { http } from '@/platform/http'
import type { TestCase } from '@/platform/test-case'

const saved = `${files.documentDirectory}http-cases/photo.jpg`
const authorization = 'Bearer secret'

/** The peer is a server made for these cases; nobody listens at the silent address. */
export const httpCases = (peer: string, silent: string): TestCase[] => [
  {
    name: 'gives an answer of any status, with header names in lower case',
    async run() {
      const { status, headers, text } = await http.send({ method: 'GET', url: `${peer}/refused` })
      return [status, headers['retry-after'], text]
    },
    gives: [429, '7', '{"code":"TOO_MANY"}'],
  },
  {
    name: 'sends the method, the headers and the body',
    async run() {
      const { text } = await http.send({
        method: 'PATCH',
        url: `${peer}/echo`,
        headers: { 'Content-Type': 'application/json', Authorization: authorization },
        body: '{"name":"狼疮"}',
      })
      return JSON.parse(text)
    },
    gives: {
      method: 'PATCH',
      type: 'application/json',
      authorization,
      body: '{"name":"狼疮"}',
    },
  },
  {
    name: 'names a type for bytes and texts that come without one',
    async run() {
      const types: unknown[] = []
      for (const body of ['{}', new Uint8Array([123, 125])]) {
        const { text } = await http.send({ method: 'POST', url: `${peer}/echo`, body })
        types.push(JSON.parse(text).type, JSON.parse(text).body)
      }
      return types
    },
    gives: ['text/plain;charset=UTF-8', '{}', 'application/octet-stream', '{}'],
  },
  {
    name: 'sends a form with a file and tells the progress',
    async run() {
      await files.writeBytes(saved, new Uint8Array(300_000).fill(7))
      const steps: number[] = []
      let total = 0
      const { text } = await http.send({
        method: 'POST',
        url: `${peer}/form`,
        headers: { 'Content-Type': 'multipart/form-data' },
        body: {
          form: [
            { name: 'kind', value: '化验单' },
            { name: 'photo', fileUri: saved, fileName: 'lab.jpg', contentType: 'image/jpeg' },
          ],
        },
        onUploadProgress({ sentBytes, totalBytes }) {
          steps.push(sentBytes)
          total = totalBytes
        },
      })
      return [JSON.parse(text), total > 300_000, steps.at(-1) === total]
    },
    gives: [{ kind: '化验单', photo: ['lab.jpg', 'image/jpeg', 300_000, 7] }, true, true],
  },
  {
    name: 'sends nothing when a file of the form is missing',
    run: () =>
      http.send({
        method: 'POST',
        url: `${peer}/form`,
        body: { form: [{ name: 'a', fileUri: `${saved}x`, fileName: 'a', contentType: 'a/b' }] },
      }),
    gives: 'fails: FILE_NOT_FOUND',
  },
  {
    name: 'fails when nobody listens',
    run: () => http.send({ method: 'GET', url: silent }),
    gives: 'fails: NETWORK_FAILED',
  },
  {
    name: 'fails when the connection drops in the middle of the answer',
    run: () => http.send({ method: 'GET', url: `${peer}/dropped` }),
    gives: 'fails: NETWORK_FAILED',
  },
  {
    name: 'gives up on an answer that begins but never ends',
    run: () => http.send({ method: 'GET', url: `${peer}/endless`, timeoutMs: 200 }),
    gives: 'fails: NETWORK_TIMEOUT',
  },
  {
    name: 'stops when it is told to',
    run() {
      const controller = new AbortController()
      setTimeout(() => controller.abort(), 50)
      return http.send({ method: 'GET', url: `${peer}/endless`, signal: controller.signal })
    },
    gives: 'fails: NETWORK_ABORTED',
  },
  {
    name: 'takes the authorization along a redirect, but not to another origin',
    async run() {
      const seen: unknown[] = []
      for (const path of ['/moved', '/moved-away']) {
        const headers = { Authorization: authorization }
        const { text } = await http.send({ method: 'GET', url: peer + path, headers })
        seen.push(JSON.parse(text).authorization)
      }
      return seen
    },
    gives: [authorization, null],
  },
  {
    name: 'saves a download with its headers',
    async run() {
      const { status, headers } = await files.download(`${peer}/photo`, saved)
      return [status, headers['x-content-sha256'], (await files.info(saved))?.size]
    },
    gives: [200, 'abc', 50_000],
  },
  {
    name: 'keeps the file that is there when a download is refused, breaks or takes too long',
    async run() {
      const { status } = await files.download(`${peer}/refused`, saved)
      const codes: string[] = []
      // Only what never ends has a limit: on a busy machine any other would run out before the connection drops.
      for (const [path, options] of [['/dropped'], ['/endless', { timeoutMs: 200 }]] as const) {
        await files
          .download(peer + path, saved, options)
          .catch((error: Error) => codes.push(error.message))
      }
      const parts = await files.list(`${files.documentDirectory}parts/`)
      return [status, codes, (await files.info(saved))?.size, parts]
    },
    gives: [429, ['NETWORK_FAILED', 'NETWORK_TIMEOUT'], 50_000, []],
  },
  {
    name: 'downloads from another origin without the authorization',
    async run() {
      const headers = { Authorization: authorization }
      await files.download(`${peer}/moved-away`, saved, { headers })
      return JSON.parse(await files.readText(saved)).authorization
    },
    gives: null,
  },
]
