/*
 * Takes repairs through the HTTP endpoints of an in-memory service, from the offer to the last
 * notice. The service reads its time from a variable here, so tests move through the stages by
 * adding to it and never wait. One helper sends two reports and commits them; the tests then look
 * at stages, results, refused hashes and the outcomes that a test can choose.
 */
import { createHash } from 'node:crypto'
import { beforeEach, expect, test } from 'vitest'
import { call } from './call.ts'
import type { RepairFate } from './endpoints.ts'
import { createService, type Service } from './service.ts'

let service: Service
let token: string
/**
 * Isn't set back between tests. That does no harm, as progress depends only on the time since a
 * run's commit.
 */
let nowMs = Date.parse('2026-03-01T08:00:00Z')

beforeEach(() => {
  // The function reads the variable at each call, so a later change to `nowMs` reaches the running
  // service.
  service = createService({ databaseFile: ':memory:', now: () => nowMs })
  token = service.signIn('mei@example.org').accessToken
  return () => service.close()
})

/**
 * Only the first space is replaced, so "GET /active" gets the common path in front of "/active",
 * and "POST " with nothing after it addresses the collection itself.
 */
const ask = (request: string, body?: unknown) =>
  call(service, request.replace(' ', ' /lab-history-repairs'), { token, body })
const sha256 = (value: unknown) => createHash('sha256').update(JSON.stringify(value)).digest('hex')

function describeReport(reportId: string, sortOrder: number) {
  const names = ['24H m-P', '血沉']
  const report = { reportId, items: names.map((rawName) => ({ itemKey: rawName, rawName })) }
  // The hash covers the report without these two members, which therefore come last, just as the
  // store takes them off again.
  return { ...report, sortOrder, inputHash: sha256(report) }
}

/** Sends two reports, and gives the path of their repair. */
async function send() {
  const size = { totalReports: 2, totalItems: 4 }
  const { data: run } = await ask('POST ', { clientRunId: 'phone', ...size })
  // `map` passes the index as second argument, and it becomes the sort order.
  const reports = ['first', 'second'].map(describeReport)
  for (const report of reports) await ask(`PUT /${run.id}/reports`, report)
  // The members stand in the order in which the store hashes them; swapped, they would give
  // another hash.
  const manifestHash = sha256(
    reports.map(({ reportId, inputHash }) => ({ clientReportId: reportId, inputHash })),
  )
  expect((await ask(`POST /${run.id}/commit`, { manifestHash })).status).toBe(200)
  return `/${run.id}`
}

test('goes through the reports in stages, and gives known names their indicator', async () => {
  expect((await ask('GET /active')).data).toEqual({ run: null, canStartNew: false })
  service.offerRepair('mei@example.org')
  expect((await ask('GET /active')).data).toMatchObject({ canStartNew: true, repairScope: 'all' })

  const path = await send()
  const stages = new Set<string>()
  let run = (await ask(`GET ${path}`)).data
  // Steps of 400 ms can't jump over a stage, as the shortest lasts 800. The set keeps each stage
  // once, in the order of its first appearance.
  for (; run.status !== 'ready'; nowMs += 400) {
    stages.add(run.processingStage)
    run = (await ask(`GET ${path}`)).data
  }
  expect([...stages]).toEqual(['queued', 'primary', 'verification', 'finalizing'])

  const first = (await ask(`GET ${path}/results?limit=1`)).data
  // The cursor of the first page leads to the second; on the last page it is null.
  const second = (await ask(`GET ${path}/results?limit=1&after=${first.nextCursor}`)).data
  expect([first.reports[0].reportId, second.reports[0].reportId]).toEqual(['first', 'second'])
  expect(second.nextCursor).toBeNull()
  expect(first.reports[0].items).toMatchObject([
    { itemKey: '24H m-P', indicator: { key: 'urine_protein_24h' }, coreTrendDecision: 'include' },
    { itemKey: '血沉', coreTrendDecision: 'preserve' },
  ])

  await ask(`POST ${path}/ack`)
  // An applied run still counts as the active one until its notice is acknowledged.
  expect((await ask('GET /active')).data.run.status).toBe('applied')
  // Sent twice to show that a repeat changes nothing. All reports had results, so no new offer
  // follows.
  for (const _ of [1, 2]) await ask(`POST ${path}/notice-ack`)
  expect((await ask('GET /active')).data).toEqual({ run: null, canStartNew: false })
})

test('refuses reports and manifests with another hash', async () => {
  service.offerRepair('mei@example.org')
  const size = { totalReports: 1, totalItems: 1 }
  const { id } = (await ask('POST ', { clientRunId: 'phone', ...size })).data
  // The id is swapped after the hash was made, so the two no longer fit.
  const report = { ...describeReport('first', 0), reportId: 'other' }
  expect((await ask(`PUT /${id}/reports`, report)).data.code).toBe('LAB_HISTORY_REPAIR_HASH_WRONG')
  await ask(`PUT /${id}/reports`, describeReport('first', 0))
  // The hash of an empty list, though one report was sent.
  const answer = await ask(`POST /${id}/commit`, { manifestHash: sha256([]) })
  expect(answer.data.code).toBe('LAB_HISTORY_REPAIR_MANIFEST_WRONG')
})

test.each<[RepairFate, string, string, object]>([
  ['fails', 'failed', 'closed_unmodified', { canStartNew: false }],
  [
    'keeps half',
    'failed',
    'ready',
    { canStartNew: true, repairScope: 'preserved', targetReportIds: ['second'] },
  ],
])('a test decides that a repair %s', async (repair, before, after, offer) => {
  service.offerRepair('mei@example.org')
  // Comes before `send`, because a run's fate is written down when it is committed.
  service.steer({ path: '/lab-history-repairs/*', repair })
  const path = await send()
  // Beyond the 5000 ms at which the last stage ends, so the outcome is due.
  nowMs += 6000
  expect((await ask(`GET ${path}`)).data.status).toBe(before)
  expect((await ask(`POST ${path}/accept-partial`)).data.status).toBe(after)
  // With half of two reports kept, the first has results. Only an applied run offers the rest
  // again, so this step is what brings "second" back.
  if (after === 'ready') await ask(`POST ${path}/ack`)
  await ask(`POST ${path}/notice-ack`)
  expect((await ask('GET /active')).data).toMatchObject(offer)
})

test('a test lets a repair wait before it goes on', async () => {
  service.offerRepair('mei@example.org')
  service.steer({ path: '/lab-history-repairs/*', repair: 'waits' })
  const path = await send()
  // Lies between 800 and 8800 ms, the span in which such a run rests.
  nowMs += 6000
  const { processingStage, nextRetryAt } = (await ask(`GET ${path}`)).data
  expect(processingStage).toBe('retry_wait')
  // Jumps to the very moment named for the retry; it already belongs to the next stage.
  nowMs = Date.parse(nextRetryAt)
  expect((await ask(`GET ${path}`)).data.processingStage).toBe('primary')
})
