import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import type { AccountStore } from './account-store.ts'
import {
  file,
  readForm,
  ServiceError,
  text,
  type ServiceContext,
  type ServiceEnv,
  type ServiceTools,
} from './endpoints.ts'
import type { PaperStore } from './paper-store.ts'
import type { ReadingStore } from './reading-store.ts'
import { sampleMedicalPaper, sampleReport } from './sample-report.ts'

interface UploadStores {
  accounts: AccountStore
  papers: PaperStore
  readings: ReadingStore
}

/** Photos to be read. This service doesn't look at them: it takes each for the next of a few samples. */
export function uploadEndpoints({ signedIn }: ServiceTools, stores: UploadStores) {
  const { accounts, papers, readings } = stores
  const app = new Hono<ServiceEnv>()

  app.post('/upload', async (c) => {
    const form = await readForm(c, { file, documentArchiveVersion: text })
    const { id: accountId } = signedIn(c)
    if (!accounts.hasConsent(accountId, 'processing')) {
      const message = 'The person has not agreed to have photos read.'
      throw new ServiceError(428, 'AI_PROCESSING_CONSENT_REQUIRED', message)
    }
    const id = randomUUID()
    const image = { extension: form.file.name.split('.').at(-1)!, content: await form.file.bytes() }
    papers.put(accountId, sampleReport(id, image, readings.countOf(accountId)))

    const reads = c.get('reads')
    if (reads === 'medical_record' || reads === 'medical_document') {
      const paper = sampleMedicalPaper(reads, randomUUID(), image)
      papers.put(accountId, paper)
      const link = reads === 'medical_record' ? 'linkedMedicalRecordId' : 'linkedMedicalDocumentId'
      readings.start(accountId, id, { status: reads, [link]: paper.id })
    } else {
      readings.start(accountId, id, reads ? { status: 'failed', errorCode: reads } : undefined)
    }
    return c.json({ id, type: 'report', supportId: id.slice(0, 8) }, 201)
  })

  function findReport(c: ServiceContext<'/:id'>) {
    const paper = papers.find(signedIn(c).id, 'lab_report', c.req.param('id'))
    if (!paper) throw new ServiceError(404, 'NOT_FOUND', 'There is no such upload.')
    return paper
  }

  app.get('/upload/queue-status/:id', (c) => {
    const { reading } = findReport(c)
    const isDone = reading.status !== 'processing'
    return c.json({ ...reading, done: isDone, isActive: !isDone && reading.stage !== 'queued' })
  })

  const describeExtraction = (c: ServiceContext<'/:id'>) => {
    const { reading, items } = findReport(c)
    const { status, errorCode = null } = reading
    const isRead = status !== 'processing' && status !== 'failed'
    return c.json({
      extraction: { status: isRead ? 'success' : status, errorCode },
      items: isRead ? items : [],
    })
  }
  app.get('/reports/:id/extraction', describeExtraction)
  app.post('/reports/:id/extract', (c) => {
    readings.repeat(findReport(c).report.id)
    return describeExtraction(c)
  })

  return app
}
