/*
 * Exercises the cloud backup endpoints over a service whose database lives in memory. A snapshot
 * goes through three steps: `begin` declares its pieces with their sizes and hashes, `send`
 * uploads the ones that the answer calls missing, and a test then finalizes it and reads it back.
 * The service and token are made anew before each test, so revisions count from 1 in both.
 */
import { createHash } from 'node:crypto'
import { beforeEach, expect, test } from 'vitest'
import { call } from './call.ts'
import { createService, type Service } from './service.ts'

let service: Service
let token: string

beforeEach(() => {
  service = createService({
    databaseFile: ':memory:',
    // The clock stands still, so that times can be compared exactly: a snapshot finalized on 5
    // March expires 30 days later, on 4 April.
    now: () => Date.parse('2026-03-05T08:00:00Z'),
  })
  token = service.signIn('mei@example.org').accessToken
  // Vitest runs the function that this hook returns once the test is over.
  return service.close
})

const ask = (request: string, body?: unknown) => call(service, request, { token, body })

/**
 * Sizes count bytes, not characters: the four characters of `photo` make 12 bytes in UTF-8.
 */
const describe = (content: string) => ({
  sizeBytes: Buffer.byteLength(content),
  sha256: createHash('sha256').update(content).digest('hex'),
})

const snapshots = '/cloud-backup/v2/snapshots'
const photo = '一张照片'

/**
 * The name serves as both client id and hash, so a second call with the same name and rows
 * declares the same snapshot again.
 */
async function begin(name: string, rows: string) {
  const answer = await ask(`POST ${snapshots}`, {
    clientSnapshotId: name,
    deviceId: 'phone',
    baseRevision: 0,
    schemaVersion: 25,
    snapshotHash: name,
    chunks: [
      {
        key: 'medications-0',
        tableName: 'medications',
        chunkIndex: 0,
        rowCount: 1,
        ...describe(rows),
      },
    ],
    assets: [{ key: 'lab_reports/a/image_uri', mimeType: 'image/png', ...describe(photo) }],
  })
  expect(answer.status).toBe(200)
  return answer.data
}

/**
 * Uploads just what the service still lacks, so it can also carry on with a snapshot that was
 * begun before.
 */
async function send(name: string, rows: string): Promise<string> {
  const { snapshotId, missingChunkKeys, missingAssetKeys } = await begin(name, rows)
  for (const key of missingChunkKeys) {
    await ask(`PUT ${snapshots}/${snapshotId}/chunks/${key}`, { encodedRows: rows })
  }
  for (const key of missingAssetKeys) {
    const form = new FormData()
    form.set('deviceId', 'phone')
    // The asset key holds slashes, so it travels as a form field and not as a piece of the path.
    form.set('assetKey', key)
    form.set('file', new File([photo], 'a.png', { type: 'image/png' }))
    await ask(`POST ${snapshots}/${snapshotId}/assets`, form)
  }
  return snapshotId
}

test('keeps a snapshot once all of it has come, and gives it back', async () => {
  expect((await ask('GET /cloud-backup/status')).data.status).toBe('empty')
  expect((await ask('GET /cloud-backup/v2/status')).data).toEqual({ active: null })
  expect((await ask('GET /cloud-backup')).status).toBe(404)

  const { snapshotId } = await begin('one', '[{"id":"a"}]')
  // Neither the chunk nor the image has come yet, so it can't be finalized.
  expect((await ask(`POST ${snapshots}/${snapshotId}/finalize`)).status).toBe(409)
  // These 2 bytes are not the 12 bytes of `[{"id":"a"}]` that were declared, nor do they have
  // their hash.
  const wrong = await ask(`PUT ${snapshots}/${snapshotId}/chunks/medications-0`, {
    encodedRows: '[]',
  })
  expect(wrong.status).toBe(422)
  expect((await ask('GET /cloud-backup/status')).data.status).toBe('uploading')

  // Beginning again under the same name finds the unfinished snapshot instead of making another
  // one.
  expect(await send('one', '[{"id":"a"}]')).toBe(snapshotId)
  expect(await begin('one', '[{"id":"a"}]')).toMatchObject({
    missingChunkKeys: [],
    missingAssetKeys: [],
  })
  expect((await ask(`POST ${snapshots}/${snapshotId}/finalize`)).data).toEqual({ revision: 1 })
  expect((await ask('GET /cloud-backup/status')).data).toEqual({
    status: 'complete',
    finalizedAt: '2026-03-05T08:00:00.000Z',
    revision: 1,
  })

  const { data: manifest } = await ask(`GET ${snapshots}/current/manifest`)
  expect(manifest).toMatchObject({ snapshotId, revision: 1, schemaVersion: 25 })
  const chunk = await ask(`GET ${snapshots}/${snapshotId}/chunks/medications-0`)
  expect(chunk.data).toEqual({ rows: [{ id: 'a' }] })
  // This goes around `call`, which parses each answer that isn't empty as JSON and would fail on
  // the content of an image.
  const image = await service.fetch(
    new Request(`http://localhost${manifest.assets[0].downloadUrl}`, {
      headers: { Authorization: `Bearer ${token}` },
    }),
  )
  expect(await image.text()).toBe(photo)
})

test('makes an earlier snapshot the present one, and keeps the one before it', async () => {
  const ids: string[] = []
  for (const name of ['one', 'two']) {
    const id = await send(name, `[{"id":"${name}"}]`)
    await ask(`POST ${snapshots}/${id}/finalize`)
    ids.push(id)
  }
  const { data: history } = await ask('GET /cloud-backup/v2/history')
  // Only "one" is listed: "two" is the present snapshot, and that isn't part of the history.
  expect(history).toEqual([
    {
      snapshotId: ids[0],
      finalizedAt: '2026-03-05T08:00:00.000Z',
      assetCount: 1,
      expiresAt: '2026-04-04T08:00:00.000Z',
      deviceId: 'phone',
    },
  ])
  const { data: restored } = await ask(`POST /cloud-backup/v2/history/${ids[0]}/restore`)
  const { data: manifest } = await ask(`GET ${snapshots}/current/manifest`)
  // The two finalized snapshots took revisions 1 and 2. A restore counts as a new revision, 3,
  // though its content is that of "one".
  expect(manifest).toMatchObject({ ...restored, revision: 3, snapshotHash: 'one' })
  expect((await ask('GET /cloud-backup/v2/history')).data).toHaveLength(2)
})
