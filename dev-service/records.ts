/*
 * Puts the record store behind HTTP routes. Each handler checks its input, takes the account from
 * the signed-in session and never from the body, calls one method of the store and shapes the
 * answer. Where the store finds nothing, the handlers for reading turn that into a 404.
 */
import { Hono } from 'hono'
import type { RecordSyncMutation } from '../src/backup-sync/records/protocol.ts'
import {
  file,
  listOf,
  maxRowsBytes,
  number,
  optional,
  readBody,
  readForm,
  ServiceError,
  text,
  type ServiceEnv,
  type ServiceTools,
} from './endpoints.ts'
import type { RecordStore } from './record-store.ts'

/**
 * Only makes the error; the caller has to throw it.
 */
const notFound = (what: string) => new ServiceError(404, 'NOT_FOUND', `There is no such ${what}.`)

/** The row and the column that an image belongs to; this service keeps images by their content alone. */
const place = { entityType: text, entityId: text, columnName: text, sha256: text }

/** The rows of a record, which all phones of an account keep alike, and their images. */
export function recordEndpoints({ signedIn }: ServiceTools, records: RecordStore) {
  const app = new Hono<ServiceEnv>()

  app.post('/sync/exchange', async (c) => {
    // The two optional members are taken out here and put back below only where they have a value,
    // so the store's request lacks them instead of holding `undefined`.
    const { stagedBatchId, epoch, ...request } = await readBody(
      c,
      {
        deviceId: text,
        cursor: number,
        mutations: listOf<RecordSyncMutation>(),
        stagedBatchId: optional(text),
        epoch: optional(text),
      },
      maxRowsBytes,
    )
    const answer = records.exchange(signedIn(c).id, {
      protocolVersion: 2,
      ...request,
      ...(stagedBatchId && { stagedBatchId }),
      ...(epoch && { epoch }),
    })
    return c.json(answer)
  })

  // Sending a part again replaces it, so a phone may repeat this request.
  app.post('/sync/parts', async (c) => {
    const part = await readBody(
      c,
      { batchId: text, partIndex: number, partCount: number, body: text },
      maxRowsBytes,
    )
    records.stagePart(signedIn(c).id, part)
    return c.body(null, 204)
  })

  app.get('/sync/parts/:batchId', (c) => {
    const parts = records.stagedParts(signedIn(c).id, c.req.param('batchId'))
    if (parts.length === 0) throw notFound('batch')
    return c.json({ parts })
  })

  // Path parameters are strings. The revision and the part count come from the `download` of an
  // exchange, and indexes start at 0.
  app.get('/sync/commits/:revision/parts/:index', (c) => {
    const { revision, index } = c.req.param()
    const part = records.downloadPart(signedIn(c).id, Number(revision), Number(index))
    if (!part) throw notFound('part')
    return c.json(part)
  })

  // Asks by digest before the upload, so that content the account already has needn't be sent.
  app.post('/sync/assets/prepare', async (c) => {
    const { sha256 } = await readBody(c, place)
    const image = records.findImage(signedIn(c).id, sha256)
    return c.json(
      image
        ? { uploadRequired: false, id: image.id, mimeType: image.mimeType }
        : { uploadRequired: true },
    )
  })

  app.post('/sync/assets', async (c) => {
    const form = await readForm(c, { ...place, file })
    const content = await form.file.bytes()
    const account = signedIn(c).id
    // The form's digest is the announced one; the store compares it with the bytes and throws if
    // they differ.
    const { id, mimeType } = records.putImage(account, content, form.file.type, form.sha256)
    return c.json({ id, mimeType })
  })

  app.get('/sync/assets/:id', (c) => {
    // The store matches ids and digests alike, so this path answers to either.
    const image = records.findImage(signedIn(c).id, c.req.param('id'))
    if (!image) throw notFound('image')
    return c.body(new Uint8Array(image.content), 200, {
      'Content-Type': image.mimeType,
      'X-Content-Sha256': image.sha256,
    })
  })

  return app
}
