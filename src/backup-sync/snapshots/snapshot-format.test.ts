import { expect, test } from 'vitest'
import { emptyTables } from '@/backup-sync/snapshots/read-snapshot'
import {
  type BackupRow,
  buildChunks,
  hasAnyBackupContent,
  imageExtensionOf,
  imageTypeOf,
  snapshotManifestHash,
  stableStringify,
  utf8Size,
} from '@/backup-sync/snapshots/snapshot-format'

const withNotes = (notes: readonly BackupRow[]) => ({
  tables: { ...emptyTables(), visit_notes: notes },
  preferences: { trendFavorites: [] },
})

test('equal rows give equal texts, whatever the order of their columns', () => {
  expect(stableStringify({ a: 1, Z: [null, { c: 'é', b: true }] })).toBe(
    '{"Z":[null,{"b":true,"c":"é"}],"a":1}',
  )
})

test.each(['', 'abc', 'é', '羟氯喹', '😀', 'a😀b', '\ud83d', '\ud83d\ud83d', '\ude00a'])(
  'counts the bytes of %j',
  (text) => expect(utf8Size(text)).toBe(new TextEncoder().encode(text).length),
)

test('an empty record is its preferences alone', async () => {
  const payload = withNotes([])
  expect(hasAnyBackupContent(payload)).toBe(false)
  expect(await buildChunks(payload)).toMatchObject([
    { key: '__preferences__-0', sizeBytes: 36, rowCount: 1 },
  ])
})

test('chunks stay small, and a large row gets one of its own', async () => {
  const rowOf = (kilobytes: number) => ({ id: 'x'.repeat(kilobytes * 1024) })
  const chunks = await buildChunks(withNotes([200, 200, 200, 900, 1].map(rowOf)))
  expect(chunks.map(({ key, rowCount }) => [key, rowCount])).toEqual([
    ['visit_notes-0', 2],
    ['visit_notes-1', 1],
    ['visit_notes-2', 1],
    ['visit_notes-3', 1],
    ['__preferences__-0', 1],
  ])
  for (const { rows, sizeBytes } of chunks) expect(utf8Size(stableStringify(rows))).toBe(sizeBytes)
  await expect(buildChunks(withNotes([rowOf(4096)]))).rejects.toThrow('CLOUD_BACKUP_ROW_TOO_LARGE')
})

test('the name of a snapshot depends on what an image is, not on where it lies', async () => {
  const asset = {
    key: 'lab_reports/r/image_uri',
    uri: 'file:///a.jpg',
    name: 'r.jpg',
    mimeType: 'image/jpeg',
    sizeBytes: 3,
    fingerprint: 'hash',
    sha256: 'hash',
  }
  const hash = await snapshotManifestHash([], [asset])
  expect(await snapshotManifestHash([], [{ ...asset, uri: 'file:///b.jpg' }])).toBe(hash)
  expect(await snapshotManifestHash([], [{ ...asset, sizeBytes: 4 }])).not.toBe(hash)
})

test.each([
  ['file:///a.PNG', 'image/png', 'png'],
  ['file:///a.heic?v=2', 'image/heic', 'heic'],
  ['file:///a.pdf', 'application/pdf', 'pdf'],
  ['file:///a.jpeg', 'image/jpeg', 'jpg'],
  ['file:///a', 'image/jpeg', 'jpg'],
])('%s is kept as %s', (uri, type, extension) => {
  expect(imageTypeOf(uri)).toBe(type)
  expect(imageExtensionOf(type)).toBe(extension)
})
