import { expect, onTestFinished, test, vi } from 'vitest'
import { files } from '@/platform/files'
import { followSyncImage, type SyncImageState } from '@/reports/photos/sync-image'
import { captureAccountSession } from '@/store/account-session'
import { setCurrentUser } from '@/store/local-db'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const uri = `${files.documentDirectory}lab-reports/photo.jpg`

async function openReport() {
  const db = await openNewRecord()
  await db.run(`INSERT INTO lab_reports (id, server_id, image_uri, created_at)
    VALUES ('local', 'report-1', '${uri}', '')`)
  await files.writeText(uri, '')
  const images: SyncImageState[] = []
  const session = captureAccountSession()
  onTestFinished(followSyncImage('lab_reports', 'report-1', session, (image) => images.push(image)))
  return { db, images }
}

test('an image that is on its way appears when it arrives', async () => {
  const { db, images } = await openReport()
  // An empty file is none.
  await vi.waitFor(() => expect(images.at(-1)).toEqual({ uri: null, state: null }))
  await db.run(`INSERT INTO record_sync_shadow (entity_type, entity_id, payload_json, server_revision)
    VALUES ('lab_reports', 'report-1', '{"__asset_pending_image_uri":true}', 1)`)
  await vi.waitFor(() => expect(images.at(-1)).toEqual({ uri: null, state: 'queued' }))
  await db.run(`INSERT INTO record_sync_asset_jobs
      (entity_type, entity_id, column_name, direction, payload_json, status)
    VALUES ('lab_reports', 'report-1', 'image_uri', 'upload', '{}', 'failed'),
      ('lab_reports', 'report-1', 'image_uri', 'download', '{}', 'transferring')`)
  await vi.waitFor(() => expect(images.at(-1)).toEqual({ uri: null, state: 'transferring' }))
  await files.writeText(uri, 'photo')
  await db.run('DELETE FROM record_sync_asset_jobs')
  await vi.waitFor(() => expect(images.at(-1)).toEqual({ uri, state: null }))
})

test('so does the photo of a paper that has yet to be saved', async () => {
  const db = await openNewRecord()
  await files.writeText(uri, 'photo')
  const tell = vi.fn<(image: SyncImageState) => void>()
  onTestFinished(followSyncImage('lab_reports', 'report-2', captureAccountSession(), tell))
  await vi.waitFor(() => expect(tell).toHaveBeenLastCalledWith({ uri: null, state: null }))
  await db.run(
    `INSERT INTO local_materials (kind, source_id, original_json, draft_json, image_uri, created_at, updated_at)
      VALUES ('lab_report', 'report-2', '{}', '{}', ?, '', '')`,
    [uri],
  )
  await vi.waitFor(() => expect(tell).toHaveBeenLastCalledWith({ uri, state: null }))
})

test('many changes at once are read together, and none once another account is there', async () => {
  const { db, images } = await openReport()
  await vi.waitFor(() => expect(images).not.toEqual([]))
  const readings = images.length
  const change = () => db.run("UPDATE lab_reports SET status = 'saved'")
  for (let changes = 0; changes < 30; changes++) await change()
  await vi.waitFor(() => expect(images.length).toBeGreaterThan(readings))
  expect(images.length).toBeLessThan(readings + 5)

  setCurrentUser('ben')
  const before = images.length
  await change()
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(images).toHaveLength(before)
})
