/*
 * Maps the HTTP requests of the backup protocol to calls of a `BackupStore`, which holds all the
 * state. A phone begins a snapshot, puts its chunks and assets, then finalizes it; after that it
 * can read the parts or restore an earlier snapshot. Handlers pass the id of the signed-in account
 * first, so the store knows whose snapshots are meant.
 */
import { Hono } from 'hono'
import type { AssetOfSnapshot, BackupStore, ChunkOfSnapshot } from './backup-store.ts'
import {
  file,
  listOf,
  maxRowsBytes,
  number,
  readBody,
  readForm,
  text,
  type ServiceEnv,
  type ServiceTools,
} from './endpoints.ts'

const snapshots = '/cloud-backup/v2/snapshots'

/** Copies of whole records. The protocol before this one, which sent a record in one piece, answers 404. */
export function backupEndpoints({ signedIn }: ServiceTools, backups: BackupStore) {
  const app = new Hono<ServiceEnv>()

  app.get('/cloud-backup/status', (c) => c.json(backups.describe(signedIn(c).id)))
  app.get('/cloud-backup/v2/status', (c) => c.json(backups.status(signedIn(c).id)))

  app.post(snapshots, async (c) => {
    // The lists are only checked to be arrays; their items reach the store as they came. They name
    // each chunk and asset of a record, hence the larger limit.
    const begin = await readBody(
      c,
      {
        clientSnapshotId: text,
        deviceId: text,
        schemaVersion: number,
        snapshotHash: text,
        chunks: listOf<ChunkOfSnapshot>(),
        assets: listOf<AssetOfSnapshot>(),
      },
      maxRowsBytes,
    )
    return c.json(backups.begin(signedIn(c).id, begin))
  })

  app.put(`${snapshots}/:id/chunks/:key`, async (c) => {
    // The rows are a string inside the JSON, so the text arrives exactly as it was measured and
    // hashed. Parsing and writing it anew could change its bytes.
    const { encodedRows } = await readBody(c, { encodedRows: text }, maxRowsBytes)
    const { id, key } = c.req.param()
    backups.putChunk(signedIn(c).id, id, key, encodedRows)
    return c.body(null, 204)
  })

  app.post(`${snapshots}/:id/assets`, async (c) => {
    const form = await readForm(c, { deviceId: text, assetKey: text, file })
    const content = await form.file.bytes()
    backups.putAsset(signedIn(c).id, c.req.param('id'), form.assetKey, content)
    return c.body(null, 204)
  })

  app.post(`${snapshots}/:id/finalize`, (c) =>
    c.json(backups.finalize(signedIn(c).id, c.req.param('id'))),
  )

  // The id may also be the word `current`, which has no route of its own and reaches the store
  // like any id.
  app.get(`${snapshots}/:id/manifest`, (c) =>
    c.json(backups.manifest(signedIn(c).id, c.req.param('id'))),
  )

  app.get(`${snapshots}/:id/chunks/:key`, (c) => {
    const { id, key } = c.req.param()
    return c.json(backups.chunk(signedIn(c).id, id, key))
  })

  app.get(`${snapshots}/:id/assets/:key`, (c) => {
    // Hono decodes the parameters, so a key with slashes fits here when it is sent as
    // `lab_reports%2Fa%2Fimage_uri`.
    const { id, key } = c.req.param()
    const { content, mimeType } = backups.asset(signedIn(c).id, id, key)
    return c.body(new Uint8Array(content), 200, { 'Content-Type': mimeType })
  })

  app.get('/cloud-backup/v2/history', (c) => c.json(backups.history(signedIn(c).id)))

  app.post('/cloud-backup/v2/history/:id/restore', (c) =>
    c.json(backups.restore(signedIn(c).id, c.req.param('id'))),
  )

  return app
}
