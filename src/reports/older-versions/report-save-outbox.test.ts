import { afterEach, beforeEach, expect, test } from 'vitest'
import { passTime, runClock, stopClock } from '@/platform/clock.node'
import type { Database } from '@/platform/database.types'
import {
  completeReportSaveAck,
  completeReportSaveDelete,
  enqueueReportSave,
  getNextReportSaveAttemptAt,
  getReportSaveOutboxEntry,
  listReadyReportSaveOutboxEntries,
  markReportSaveNeedsAttention,
  markReportSavePendingDelete,
  type ReportSaveRequest,
  scheduleReportSaveRetry,
  storeReportSaveImage,
  storeReportSaveServerResponse,
} from '@/reports/older-versions/report-save-outbox'
import { createReportReviewSnapshot } from '@/results/review-snapshot'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

let db: Database

beforeEach(async () => {
  stopClock('2024-01-05T08:00:00.000Z')
  db = await openNewRecord()
})
afterEach(runClock)

const request: ReportSaveRequest = {
  reportId: 'report',
  report: { imageUri: null, hospitalName: '云汀医院', reportDate: '2024-01-05' },
  reviewSnapshot: createReportReviewSnapshot('report', []),
  reviewItems: [],
}
const readReport = () => db.first('SELECT * FROM lab_reports')

test('a save waits for the service, then for what it answered, then for the receipt', async () => {
  await enqueueReportSave(request, 'first')
  const entry = await enqueueReportSave(request, 'second')
  expect(entry).toMatchObject({ clientSaveId: 'second', state: 'pending_server', request })
  expect(await readReport()).toMatchObject({ status: 'pending_sync', hospital_name: '云汀医院' })

  await storeReportSaveServerResponse('report', 'first', {})
  expect(await getReportSaveOutboxEntry('report')).toEqual(entry)
  expect(await storeReportSaveImage('report', 'first', 'file:///1.jpg')).toBe(false)
  expect(await storeReportSaveImage('report', 'second', 'file:///2.jpg')).toBe(true)
  expect(await readReport()).toMatchObject({ image_uri: 'file:///2.jpg' })

  await storeReportSaveServerResponse('report', 'second', { id: 'report' })
  expect(await getReportSaveOutboxEntry('report')).toMatchObject({
    state: 'pending_archive',
    serverResponseJson: '{"id":"report"}',
    request: { report: { imageUri: 'file:///2.jpg' } },
  })
  await completeReportSaveAck('report', 'second')
  expect(await getReportSaveOutboxEntry('report')).toBeNull()
})

test('a failed save is tried again after ever longer waits', async () => {
  expect(await getNextReportSaveAttemptAt()).toBeNull()
  await enqueueReportSave(request, 'save')
  const waits: number[] = []
  for (let attempt = 1; attempt <= 7; attempt += 1) {
    expect(await listReadyReportSaveOutboxEntries()).toHaveLength(1)
    const now = Date.parse((await getNextReportSaveAttemptAt())!)
    await scheduleReportSaveRetry('report', 'save', 'NETWORK')
    expect(await listReadyReportSaveOutboxEntries()).toEqual([])
    const waitMs = Date.parse((await getNextReportSaveAttemptAt())!) - now
    waits.push(waitMs / 1000)
    passTime(waitMs)
  }
  expect(waits).toEqual([2, 10, 30, 120, 600, 900, 900])

  await markReportSaveNeedsAttention('report', 'save', 'REFUSED')
  expect(await getNextReportSaveAttemptAt()).toBeNull()
  expect(await readReport()).toMatchObject({ status: 'needs_attention' })
})

test('a report that is saved already keeps that save, and only a deletion ends it', async () => {
  await enqueueReportSave(request, 'save')
  await db.exec("UPDATE lab_reports SET status = 'verified'")
  const saved = await readReport()
  await enqueueReportSave({ ...request, report: { imageUri: null, reportDate: null } }, 'save')
  await markReportSaveNeedsAttention('report', 'save', 'REFUSED')
  expect(await readReport()).toEqual(saved)

  await markReportSavePendingDelete('report')
  await markReportSaveNeedsAttention('report', 'save', 'REFUSED')
  expect(await readReport()).toBeNull()
  expect(await getReportSaveOutboxEntry('report')).toMatchObject({ state: 'pending_delete' })
  await completeReportSaveDelete('report')
  expect(await getReportSaveOutboxEntry('report')).toBeNull()
})
