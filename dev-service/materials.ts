/*
 * Serves recognized papers to the phone that will keep them. The phone fetches a draft, stores it,
 * and sends a receipt with the version and image hash that it got; only a receipt that matches
 * marks the paper as saved. Three kinds of paper share these routes, while the list, the header
 * and the older receipt exist for lab reports alone. Papers come from the `PaperStore`, looked up
 * under the signed-in account.
 */
import { Hono } from 'hono'
import {
  optional,
  readBody,
  ServiceError,
  text,
  type ServiceContext,
  type ServiceEnv,
  type ServiceTools,
} from './endpoints.ts'
import type { PaperKind, PaperStore } from './paper-store.ts'

const resources: Record<string, PaperKind> = {
  '/reports': 'lab_report',
  '/medical-records': 'medical_record',
  '/medical-documents': 'medical_document',
}

/**
 * An extension that isn't listed here, such as `jpg`, is served as `image/jpeg`.
 */
const contentTypes: Record<string, string> = {
  png: 'image/png',
  webp: 'image/webp',
  heic: 'image/heic',
  heif: 'image/heif',
  pdf: 'application/pdf',
}

/** What recognition made of the person's papers. Putting one there is for tests and the command line. */
export function materialEndpoints({ signedIn }: ServiceTools, papers: PaperStore) {
  const app = new Hono<ServiceEnv>()

  // Someone else's paper and one that doesn't exist give the same 404. `markSaved` and `remove`
  // take no account, so a handler must come through here before it calls them.
  function find(c: ServiceContext, kind: PaperKind) {
    const paper = papers.find(signedIn(c).id, kind, c.req.param('id') ?? '')
    if (!paper) throw new ServiceError(404, 'NOT_FOUND', 'There is no such paper.')
    return paper
  }

  for (const [resource, kind] of Object.entries(resources)) {
    app.get(`${resource}/:id/local-draft`, (c) => {
      const { draft, reading } = find(c, kind)
      // A photo that is still being read, has failed, or turned out to be another kind of paper
      // gives 409 instead of a draft.
      if (reading.status === 'extracted') return c.json(draft)
      throw new ServiceError(409, 'MATERIAL_NOT_READ', 'Nothing was read in this photo yet.')
    })

    app.post(`${resource}/:id/ack-local-import`, async (c) => {
      // The image hash may be left out. It then counts as null, which fits only a paper without an
      // image.
      const receipt = await readBody(c, { sourceVersion: text, imageSha256: optional(text) })
      const { sourceId, sourceVersion, image } = find(c, kind).draft
      if (receipt.sourceVersion !== sourceVersion) {
        throw new ServiceError(409, 'MATERIAL_VERSION_CHANGED', 'The paper has changed since.')
      }
      if (receipt.imageSha256 !== (image?.sha256 ?? null)) {
        throw new ServiceError(409, 'MATERIAL_IMAGE_DIFFERS', 'The phone has another image.')
      }
      // A repeated receipt passes as well, since saving doesn't change the version.
      papers.markSaved(kind, sourceId)
      return c.body(null, 204)
    })

    app.delete(`${resource}/:id`, (c) => {
      papers.remove(kind, find(c, kind).draft.sourceId)
      return c.body(null, 204)
    })
  }

  app.get('/reports', (c) => c.json(papers.listReports(signedIn(c).id)))
  app.get('/reports/:id', (c) => c.json(find(c, 'lab_report').report))
  app.post('/reports/:id/ack-local-save', (c) => {
    // Called only for its 401 or 404; the paper isn't marked as saved here.
    find(c, 'lab_report')
    return c.body(null, 204)
  })

  app.get('/files/:name', (c) => {
    const name = c.req.param('name')
    const image = papers.findImage(signedIn(c).id, name)
    if (!image) throw new ServiceError(404, 'NOT_FOUND', 'There is no such file.')
    const type = contentTypes[name.split('.').at(-1) ?? ''] ?? 'image/jpeg'
    return c.body(new Uint8Array(image), 200, { 'Content-Type': type })
  })

  // Names that the service has learned for this person's private results: none by itself.
  app.get('/user-lab-concepts/catalog', (c) => {
    signedIn(c)
    return c.json([])
  })

  return app
}
