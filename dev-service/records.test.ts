/*
 * Drives the sync endpoints through a whole service with an in-memory database, new for each test.
 * The helpers sign requests with one account's token and number the mutations, so that a test can
 * send the same change twice or leave out what a phone hasn't heard of. The tests follow rows
 * through edits, deletions, batches in parts and the loss of a record, and images through upload
 * and download.
 */
import { createHash } from 'node:crypto'
import { beforeEach, expect, test } from 'vitest'
import { call } from './call.ts'
import { createService, type Service } from './service.ts'

let service: Service
let token: string

beforeEach(() => {
  service = createService({ databaseFile: ':memory:' })
  token = service.signIn('mei@example.org').accessToken
  // Vitest runs a function returned from `beforeEach` after the test, so this closes the service.
  return service.close
})

const ask = (request: string, body?: unknown) => call(service, request, { token, body })

/**
 * Counts on across all tests in the file, so two calls of `change` never share a mutation id. Only
 * sending the same object again makes a repeat.
 */
let lastId = 0
const change = (entityType: string, entityId: string, baseRevision: number, rest: object) => ({
  mutationId: `m${(lastId += 1)}`,
  entityType,
  entityId,
  baseRevision,
  ...rest,
})

/**
 * Expects status 200 itself, so tests of a refused exchange call `ask` directly.
 */
async function exchange(cursor: number, mutations: object[] = [], rest: object = {}) {
  const answer = await ask('POST /sync/exchange', { deviceId: 'a', cursor, mutations, ...rest })
  expect(answer.status).toBe(200)
  return answer.data
}

test('gives each phone the rows that it lacks, and makes a change once', async () => {
  const first = change('daily_checkins', '2026-03-05', 0, { patch: { note: 'tired', mood: 2 } })
  const { acks, changes, nextCursor } = await exchange(0, [first])
  expect(acks).toEqual([{ mutationId: first.mutationId, revision: 1 }])
  expect(changes).toEqual([
    {
      entityType: 'daily_checkins',
      entityId: '2026-03-05',
      revision: 1,
      payload: { note: 'tired', mood: 2 },
    },
  ])
  // Patches only the mood; the note has to survive from the first change.
  await exchange(nextCursor, [change('daily_checkins', '2026-03-05', 1, { patch: { mood: 3 } })])
  // The first change comes again after a newer one. It gets its old acknowledgement, and the mood
  // stays 3 instead of falling back to 2.
  const again = await exchange(nextCursor, [first])
  expect(again.acks).toEqual(acks)
  expect(again.changes).toMatchObject([{ revision: 2, payload: { note: 'tired', mood: 3 } }])
  // The cursor is still 2, which shows that the repeated change took no revision.
  expect(await exchange(2)).toMatchObject({ changes: [], nextCursor: 2, hasMore: false })

  // A second account starts empty, as rows and revisions belong to one account.
  const ben = service.signIn('ben@example.org').accessToken
  const body = { deviceId: 'b', cursor: 0, mutations: [] }
  const other = await call(service, 'POST /sync/exchange', { token: ben, body })
  expect(other.data.changes).toEqual([])
})

// In each case the row is written at revision 1 and deleted at 2, and the last edit takes 3. Base
// 2 means that the phone knew of the deletion, base 1 that it did not.
test.for<[what: string, table: string, base: number, expected: object]>([
  ['a day that is written anew', 'daily_checkins', 2, { payload: { mood: 3 } }],
  ['a day edited unaware', 'daily_checkins', 1, { payload: { note: 'tired', mood: 3 } }],
  ['any other row', 'medications', 1, { revision: 2, deleted: true, payload: { note: 'tired' } }],
])('after a deletion, keeps of %s what belongs to it', async ([, table, base, expected]) => {
  await exchange(0, [change(table, 'x', 0, { patch: { note: 'tired' } })])
  await exchange(0, [change(table, 'x', 1, { deleted: true })])
  const { changes } = await exchange(0, [change(table, 'x', base, { patch: { mood: 3 } })])
  // `expected` comes last, so the third case can override the revision: its edit changes nothing,
  // and the tombstone stays at 2.
  expect(changes).toEqual([{ entityType: table, entityId: 'x', revision: 3, ...expected }])
})

test('takes and gives large batches in parts', async () => {
  // Three characters 100,000 times, in four rows, make over 1.2 million. That is more than the
  // 1,048,576 that the store gives inline by default, so the answer has to come in parts as well.
  const note = '很累。'.repeat(100_000)
  const text = JSON.stringify(
    ['a', 'b', 'c', 'd'].map((id) => change('medications', id, 0, { patch: { note } })),
  )
  // `slice` rounds a fractional position down in both calls, so the halves meet without a gap or
  // overlap even if the length is odd.
  const half = text.length / 2
  const stage = (partIndex: number, body: string) =>
    ask('POST /sync/parts', { batchId: 'batch', partIndex, partCount: 2, body })
  const staged = { deviceId: 'a', cursor: 0, mutations: [], stagedBatchId: 'batch' }

  expect((await ask('GET /sync/parts/batch')).status).toBe(404)
  // With one part of two staged, the batch is known but can't be used yet, hence 409 and not 404.
  await stage(0, text.slice(0, half))
  expect(await ask('POST /sync/exchange', staged)).toMatchObject({
    status: 409,
    data: { code: 'RECORD_SYNC_PARTS_INCOMPLETE' },
  })
  await stage(1, text.slice(half))
  expect((await ask('GET /sync/parts/batch')).data.parts).toEqual([
    { partIndex: 0, partCount: 2 },
    { partIndex: 1, partCount: 2 },
  ])

  const { download, changes } = (await ask('POST /sync/exchange', staged)).data
  expect(changes).toBeUndefined()
  // Parts are fetched by index from 0 and joined in that order; the digest covers the whole text,
  // not single parts.
  let joined = ''
  for (let index = 0; index < download.parts; index++) {
    joined += (await ask(`GET /sync/commits/${download.revision}/parts/${index}`)).data.body
  }
  expect(createHash('sha256').update(joined).digest('hex')).toBe(download.sha256)
  expect(JSON.parse(joined)).toHaveLength(4)
})

test('asks for the whole record again after it was lost', async () => {
  const { epoch } = await exchange(0, [change('medications', 'a', 0, { patch: {} })])
  service.loseRecord('mei@example.org')
  // Brings the old epoch with a cursor from the lost record. The answer names a new epoch and asks
  // for a reset instead of comparing that cursor.
  const answer = await exchange(1, [], { epoch })
  expect(answer).toMatchObject({ reset: true, epoch: expect.not.stringMatching(epoch) })
  // Under the new epoch the exchange goes through, and the row from before is gone.
  expect(await exchange(0, [], { epoch: answer.epoch })).toMatchObject({ changes: [] })
})

test('keeps an image once, and gives it back with its digest', async () => {
  const content = new Uint8Array([1, 2, 3])
  const sha256 = createHash('sha256').update(content).digest('hex')
  const place = { entityType: 'lab_reports', entityId: 'x', columnName: 'image_uri', sha256 }
  const send = (announced: string) => {
    const form = new FormData()
    for (const [name, value] of Object.entries({ ...place, sha256: announced }))
      form.set(name, value)
    form.set('file', new File([content], 'asset.png', { type: 'image/png' }))
    return ask('POST /sync/assets', form)
  }
  expect((await ask('POST /sync/assets/prepare', place)).data).toEqual({ uploadRequired: true })
  // The announced digest doesn't fit the content, so the upload is refused and the next one still
  // has to bring the image.
  expect((await send('0'.repeat(64))).status).toBe(422)
  const { data: image } = await send(sha256)
  expect(image).toEqual({ id: expect.any(String), mimeType: 'image/png' })
  // The same question now finds the image by its digest, so a phone can skip the upload.
  expect((await ask('POST /sync/assets/prepare', place)).data).toEqual({
    uploadRequired: false,
    ...image,
  })

  // Goes round the `call` helper to see the raw bytes and headers. A browser lets scripts of
  // another origin read a custom header only if the answer exposes it, which the last check is
  // about.
  const headers = { Authorization: `Bearer ${token}`, Origin: 'http://localhost:8081' }
  const fetched = await service.fetch(
    new Request(`http://localhost/sync/assets/${image.id}`, { headers }),
  )
  expect(await fetched.bytes()).toEqual(content)
  expect(fetched.headers.get('x-content-sha256')).toBe(sha256)
  expect(fetched.headers.get('access-control-expose-headers')).toContain('X-Content-Sha256')
})
