/*
 * Takes a repair run through its steps over HTTP: an account finds or creates a run, puts in its
 * reports, commits them under a manifest hash, then pages through the results and acknowledges
 * them. Handlers for one run look it up under the signed-in account and leave changes of state to
 * the repair store. The decision on a line is not kept anywhere here: it is worked out from the
 * printed name whenever results are read.
 */
import { Hono } from 'hono'
import type {
  LabHistoryRepairReportUpload,
  LabHistoryRepairResultItem,
  LabHistoryRepairUploadItem,
} from '../src/lab-repair/lab-history-repair-api.ts'
import {
  flag,
  listOf,
  maxRowsBytes,
  number,
  optional,
  readBody,
  readJson,
  ServiceError,
  text,
  type ServiceContext,
  type ServiceEnv,
  type ServiceTools,
} from './endpoints.ts'
import { indicators } from './indicators.ts'
import type { RepairStore } from './repair-store.ts'

/** One that the app's own catalogue doesn't have. */
const vitaminC = {
  id: 'indicator-urine_vitamin_c',
  key: 'urine_vitamin_c',
  displayNameZh: '尿维生素C',
  displayNameEn: 'Urine Vitamin C',
  valueType: 'qualitative',
  projectKey: 'urine_vitamin_c',
  trendable: true,
}

/**
 * The lookup trims a name but otherwise compares it exactly, so another spelling or letter case
 * needs an entry of its own.
 */
const dailyProtein = ['24小时尿蛋白', '24H m-P', 'Urine protein, 24 h']

/** What the service has learned to read since. */
const decisions = new Map<string, LabHistoryRepairResultItem['indicator']>([
  ...dailyProtein.map((name) => [name, findIndicator('urine_protein_24h')] as const),
  ['维生素C', vitaminC],
  ['尿维生素C', vitaminC],
])

/**
 * Has to be a function declaration, since the table above calls it while the module is still
 * loading. A key that the catalogue lacks gives undefined, and decide then treats the name as if
 * it were not in the table.
 */
function findIndicator(key: string) {
  return indicators.find((indicator) => indicator.key === key)
}

/**
 * Both outcomes say "replace"; the trend is what differs. " 维生素C " is trimmed, found and included
 * with its indicator, while a name outside the table, such as "肌酐", gets "preserve" and no
 * indicator.
 */
function decide({ itemKey, rawName }: LabHistoryRepairUploadItem): LabHistoryRepairResultItem {
  const indicator = decisions.get(rawName.trim())
  if (!indicator) return { itemKey, decision: 'replace', coreTrendDecision: 'preserve' }
  return {
    itemKey,
    decision: 'replace',
    coreTrendDecision: 'include',
    indicator,
    matchConfidence: 97,
    matchReason: 'known name',
  }
}

/** Earlier lab reports, looked at again by a small table of printed names; all else stays as it is. */
export function repairEndpoints({ signedIn }: ServiceTools, repairs: RepairStore) {
  const app = new Hono<ServiceEnv>().basePath('/lab-history-repairs')

  // The store is asked with the account as well as the id, so the account always comes from the
  // sign-in and not from the path.
  function find(c: ServiceContext) {
    const { id: accountId } = signedIn(c)
    const run = repairs.find(accountId, c.req.param('id') ?? '')
    if (!run) throw new ServiceError(404, 'NOT_FOUND', 'There is no such repair.')
    return { accountId, run }
  }

  // Adding reports and committing both pass through here, so once the status moves on, either one
  // gets a 409.
  function findUploading(c: ServiceContext) {
    const { run } = find(c)
    if (run.status === 'uploading_manifest') return run
    throw new ServiceError(409, 'LAB_HISTORY_REPAIR_COMMITTED', 'The repair has its reports.')
  }

  // Must stand before "/:id": Hono tries routes in the order they were added, and "active" would
  // otherwise be taken for an id.
  app.get('/active', (c) => c.json(repairs.active(signedIn(c).id)))
  app.post('/offer-view', async (c) => {
    await readBody(c, { eligibleReportCount: number })
    signedIn(c)
    return c.body(null, 204)
  })
  app.post('/', async (c) => {
    const body = await readBody(c, { clientRunId: text, totalReports: number, totalItems: number })
    return c.json(repairs.create(signedIn(c).id, body.clientRunId, body.totalReports), 201)
  })
  app.get('/:id', (c) => c.json(repairs.describe(find(c).run)))

  app.put('/:id/reports', async (c) => {
    const upload = await readJson(c, maxRowsBytes)
    // Looked up after the body has arrived, so that nothing is awaited between the check of the
    // status and keepReport. The other way round, a commit could slip in while the body is still
    // being read.
    const run = findUploading(c)
    if (!isUpload(upload)) {
      throw new ServiceError(
        400,
        'BODY_INVALID',
        'A report needs an id, a place, a hash and lines.',
      )
    }
    return c.json(repairs.keepReport(run, upload))
  })
  app.post('/:id/commit', async (c) => {
    const { manifestHash } = await readBody(c, { manifestHash: text })
    return c.json(repairs.commit(findUploading(c), manifestHash, c.get('repair')))
  })

  app.get('/:id/results', (c) => {
    const { run } = find(c)
    // Goes by describe and not by run.status, so the answer agrees with what a client sees when it
    // asks for "/:id".
    if (repairs.describe(run).status !== 'ready') {
      throw new ServiceError(409, 'LAB_HISTORY_REPAIR_NOT_READY', 'There are no results yet.')
    }
    // The cursor is the index of the next report. With 45 reports, a first call returns 0 to 19
    // and the cursor "20"; after=40 returns the last five and null, since 60 is not below 45. A
    // page that ends exactly at the last report gives null too, so no empty page follows.
    const first = Number(c.req.query('after') ?? 0)
    const next = first + Number(c.req.query('limit') ?? 20)
    const processed = repairs.readProcessed(run)
    return c.json({
      reports: processed.slice(first, next).map(({ reportId, inputHash, items }) => ({
        reportId,
        inputHash,
        items: items.map(decide),
      })),
      nextCursor: next < processed.length ? String(next) : null,
    })
  })

  app.post('/:id/ack', (c) => c.json(repairs.markApplied(find(c).run)))
  app.post('/:id/notice-ack', (c) => {
    const { accountId, run } = find(c)
    repairs.finish(accountId, run)
    return c.body(null, 204)
  })
  app.post('/:id/accept-partial', (c) => c.json(repairs.acceptPartial(find(c).run)))
  app.post('/:id/retry', async (c) => {
    const options = { forceReupload: flag, totalReports: optional(number) }
    const { forceReupload, totalReports } = await readBody(c, options)
    return c.json(repairs.retry(find(c).run, forceReupload, totalReports))
  })
  app.post('/:id/abandon', (c) => {
    const { accountId, run } = find(c)
    repairs.abandon(accountId, run)
    return c.body(null, 204)
  })

  return app
}

/**
 * Null has to go first, as taking it apart would throw. The readers signal a mismatch by
 * undefined, so compare with that and don't test for truth: a sortOrder of 0 is a valid place.
 */
function isUpload(value: unknown): value is LabHistoryRepairReportUpload {
  if (typeof value !== 'object' || value === null) return false
  const { reportId, sortOrder, inputHash, items }: Partial<LabHistoryRepairReportUpload> = value
  return (
    text(reportId) !== undefined &&
    number(sortOrder) !== undefined &&
    text(inputHash) !== undefined &&
    listOf<LabHistoryRepairUploadItem>()(items) !== undefined
  )
}
