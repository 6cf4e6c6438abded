/*
 * Checks how recognized papers pass from the service to the phone, who may see them, and how
 * copies of images are remembered. Each test starts with a new database in which one account has
 * the lab report "1" with an image, put there directly and not sent in as a photo. The requests
 * then go through `call` with the token of that account or of a second one.
 */
import { beforeEach, expect, test } from 'vitest'
import { call } from './call.ts'
import { sampleReport } from './sample-report.ts'
import { createService, type Service } from './service.ts'

/**
 * Nothing here decodes the image, so three bytes will do; the draft must report them as
 * `sizeBytes: 3`.
 */
const image = { extension: 'png', content: new Uint8Array([1, 2, 3]) }

let service: Service
let token: string

beforeEach(() => {
  service = createService({ databaseFile: ':memory:' })
  token = service.signIn('mei@example.org').accessToken
  service.putPaper('mei@example.org', sampleReport('1', image))
  return () => service.close()
})

test('hands a paper over, and takes a receipt for the version and image that it has', async () => {
  const { data: draft } = await call(service, 'GET /reports/1/local-draft', { token })
  expect(draft).toMatchObject({ kind: 'lab_report', sourceId: '1', image: { sizeBytes: 3 } })
  // The report counts as read at once, because no reading was ever started for its id.
  expect(draft.data.report).toMatchObject({ imageUrl: draft.image.path, status: 'extracted' })
  const receipt = { sourceVersion: draft.sourceVersion, imageSha256: draft.image.sha256 }
  const acknowledge = (body: object) =>
    call(service, 'POST /reports/1/ack-local-import', { token, body })

  // JSON leaves out a field that is undefined. The second receipt therefore says that the phone
  // has no image, which doesn't fit a paper that has one.
  const refused = [
    { ...receipt, sourceVersion: 'older' },
    { ...receipt, imageSha256: undefined },
  ]
  for (const body of refused) expect((await acknowledge(body)).status).toBe(409)
  expect((await acknowledge(receipt)).status).toBe(204)
  const { data: reports } = await call(service, 'GET /reports', { token })
  // Only the receipt that was accepted moves the status on from "extracted".
  expect(reports).toMatchObject([{ id: '1', status: 'client_archived', _count: { items: 5 } }])
  // The same id now has no image. The version covers the image too, so the old receipt fails on
  // its version before the images are compared.
  service.putPaper('mei@example.org', sampleReport('1'))
  expect((await acknowledge(receipt)).data.code).toBe('MATERIAL_VERSION_CHANGED')
})

test('shows nobody the papers of another account', async () => {
  const { data: draft } = await call(service, 'GET /reports/1/local-draft', { token })
  const stranger = service.signIn('ben@example.org').accessToken
  const requests = [
    'GET /reports/1/local-draft',
    'GET /reports/1',
    `GET ${draft.image.path}`,
    'POST /reports/1/ack-local-save',
    'DELETE /reports/1',
  ]
  // Without a token the answer is 401. With the token of another account it is 404, the same as
  // for a paper that doesn't exist.
  for (const request of requests) {
    expect((await call(service, request)).status).toBe(401)
    expect((await call(service, request, { token: stranger })).status).toBe(404)
  }
  expect((await call(service, 'GET /reports', { token: stranger })).data).toEqual([])
  // That this still finds the paper shows that the stranger's DELETE removed nothing.
  expect((await call(service, 'DELETE /reports/1', { token })).status).toBe(204)
  expect((await call(service, 'GET /reports/1', { token })).status).toBe(404)
})

test('remembers the copies of images for each account', async () => {
  const body = new FormData()
  for (const [name, value] of [
    ['clientImageId', 'lab-report:1'],
    ['sourceKind', 'lab_report'],
  ])
    body.append(name!, value!)
  body.append('file', new Blob(['photo'], { type: 'image/png' }), 'lab-report.png')
  const sent = await call(service, 'POST /member-report-images/upload', { token, body })
  expect(sent.status).toBe(204)

  const listKept = async (account: string) => {
    // The second id was never uploaded, so it must be missing from the answer.
    const asked = { clientImageIds: ['lab-report:1', 'lab-report:2'] }
    const answer = await call(service, 'POST /member-report-images/status', {
      token: account,
      body: asked,
    })
    return answer.data.retainedClientImageIds
  }
  expect(await listKept(token)).toEqual(['lab-report:1'])
  // The same image id means nothing under another account.
  expect(await listKept(service.signIn('ben@example.org').accessToken)).toEqual([])
  const removed = { clientImageId: 'lab-report:1' }
  await call(service, 'POST /member-report-images/remove', { token, body: removed })
  expect(await listKept(token)).toEqual([])
})
