import { beforeEach, expect, test } from 'vitest'
import { call } from './call.ts'
import { createService, type Service } from './service.ts'

let service: Service
let token: string
let nowMs = Date.parse('2026-03-01T08:00:00Z')

beforeEach(async () => {
  service = createService({ databaseFile: ':memory:', now: () => nowMs })
  token = service.signIn('mei@example.org').accessToken
  await agree(true)
  return () => service.close()
})

const agree = (enabled: boolean) =>
  call(service, 'PATCH /users/me/ai-processing-consent', { token, body: { enabled } })

const photo = new Uint8Array([255, 216, 7])

function send() {
  const body = new FormData()
  body.append('file', new Blob([photo], { type: 'image/jpeg' }), 'photo.jpg')
  body.append('documentArchiveVersion', '1')
  return call(service, 'POST /upload', { token, body })
}
const get = async (path: string) => (await call(service, `GET ${path}`, { token })).data

test('takes photos only from those who agree to it', async () => {
  expect((await send()).status).toBe(201)
  await agree(false)
  const refused = await send()
  expect([refused.status, refused.data.code]).toEqual([428, 'AI_PROCESSING_CONSENT_REQUIRED'])
})

test('reads a photo in three seconds, and keeps it as it came', async () => {
  const { id } = (await send()).data
  const seen: unknown[] = []
  for (let waited = 0; waited < 3000; waited += 500) {
    const { stage, done } = await get(`/upload/queue-status/${id}`)
    seen.push(stage)
    expect(done).toBe(false)
    nowMs += 500
  }
  expect([...new Set(seen)]).toEqual(['queued', 'recognizing', 'matching', 'finalizing'])
  expect(await get(`/upload/queue-status/${id}`)).toMatchObject({ done: true, status: 'extracted' })
  const { extraction, items } = await get(`/reports/${id}/extraction`)
  expect([extraction.status, items.length]).toEqual(['success', 5])
  const { image } = await get(`/reports/${id}/local-draft`)
  const headers = { Authorization: `Bearer ${token}` }
  const kept = await service.fetch(new Request(`http://localhost${image.path}`, { headers }))
  expect(new Uint8Array(await kept.arrayBuffer())).toEqual(photo)
})

test('reads another report of the same person in the next photo', async () => {
  const ids = [(await send()).data.id, (await send()).data.id]
  nowMs += 3000
  const [first, second] = await Promise.all(ids.map((id) => get(`/reports/${id}/local-draft`)))
  expect(second.data.report.hospitalName).not.toBe(first.data.report.hospitalName)
  const indicators = (draft: typeof first) =>
    draft.data.items.map((item: { indicatorKey: string }) => item.indicatorKey)
  expect(indicators(second)).toEqual(expect.arrayContaining(indicators(first)))
})

test('reads what a test wants it to read', async () => {
  const readings = ['medical_record', 'medical_document', 'image_too_blurry']
  for (const reads of readings) service.steer({ path: '/upload', times: 1, reads })
  const ids = []
  for (const _ of readings) ids.push((await send()).data.id)
  expect((await get(`/reports/${ids[0]}/extraction`)).extraction.status).toBe('processing')
  nowMs += 3000
  const [record, document, failed] = await Promise.all(
    ids.map((id) => get(`/upload/queue-status/${id}`)),
  )
  expect(record.status).toBe('medical_record')
  expect((await get(`/medical-records/${record.linkedMedicalRecordId}/local-draft`)).kind).toBe(
    'medical_record',
  )
  expect(document.status).toBe('medical_document')
  expect(
    (await get(`/medical-documents/${document.linkedMedicalDocumentId}/local-draft`)).kind,
  ).toBe('medical_document')
  expect(failed).toMatchObject({ done: true, status: 'failed' })
  const path = `/reports/${ids[2]}/extraction`
  expect(await get(path)).toMatchObject({
    extraction: { errorCode: 'image_too_blurry' },
    items: [],
  })
  const again = await call(service, `POST /reports/${ids[2]}/extract`, { token })
  expect(again.data.extraction.status).toBe('success')
})
