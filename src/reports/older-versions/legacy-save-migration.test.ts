import { beforeEach, expect, test } from 'vitest'
import type { Database } from '@/platform/database.types'
import { changeInManyLives, readWholeRecord } from '@/reports/dying-phone.fixture'
import { migrateLegacyReportSaves } from '@/reports/older-versions/legacy-save-migration'
import {
  enqueueReportSave,
  markReportSavePendingDelete,
  type ReportSaveRequest,
} from '@/reports/older-versions/report-save-outbox'
import {
  getLocalMaterial,
  markLocalMaterialDeleted,
  persistMaterialDraft,
  receiveLocalMaterial,
  saveLocalMaterial,
} from '@/reports/papers/material-store'
import type { ReportItem } from '@/results/report-item'
import { createReportReviewSnapshot } from '@/results/review-snapshot'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import { readShownTrends } from '@/user-metrics/shown-trends.fixture'

let db: Database

beforeEach(async () => {
  db = await openNewRecord()
})

const crp = {
  id: 'crp',
  reportId: 'report',
  rawName: 'C反应蛋白',
  indicatorKey: 'crp',
  resultRaw: '5.6',
  unitRaw: 'mg/L',
  verificationStatus: 'verified',
} satisfies ReportItem
const remark: ReportItem = { ...crp, id: 'remark', rawName: '备注', indicatorKey: null }

const requestOf = (
  reportId: string,
  reviewItems: ReportItem[] = [crp, remark],
): ReportSaveRequest => ({
  reportId,
  report: {
    imageUri: 'file:///report.jpg',
    hospitalName: '云汀医院',
    reportDate: '2024-01-05',
    patientName: '安',
  },
  reviewSnapshot: createReportReviewSnapshot(reportId, reviewItems),
  reviewItems: reviewItems.map((item) => ({ ...item, id: `${reportId}:${item.id}` })),
})

const readOutbox = () =>
  db.all('SELECT report_id, state, attempts, last_error_code FROM report_save_outbox')

const readResults = () =>
  db.all(`
    SELECT report_item_id AS line, raw_value AS result FROM user_lab_concept_observations
    UNION ALL SELECT source_report_item_id, raw_value FROM observations
    ORDER BY line`)

test('a waiting save is there or in the record, whenever the phone dies', async () => {
  await enqueueReportSave(requestOf('report'))
  expect(await changeInManyLives(db, migrateLegacyReportSaves)).toBeGreaterThan(20)
  expect(await readResults()).toEqual([
    { line: 'report:crp', result: '5.6' },
    { line: 'report:remark', result: '5.6' },
  ])
})

test('a moved save is a saved report like any other', async () => {
  const request = requestOf('report')
  await enqueueReportSave({ ...request, imageRecovery: { serverPath: '/files/report.jpg' } })
  await db.exec("UPDATE lab_reports SET created_at = '2024-01-06'")
  await migrateLegacyReportSaves()
  expect(await readOutbox()).toEqual([])
  expect(await db.all('SELECT * FROM lab_reports')).toMatchObject([
    {
      server_id: 'report',
      status: 'verified',
      image_uri: 'file:///report.jpg',
      hospital_name: '云汀医院',
      report_date: '2024-01-05',
      created_at: '2024-01-06',
    },
  ])
  expect(await readShownTrends()).toEqual({ C反应蛋白: 'numeric 1', 备注: 'numeric 1' })
  const material = (await getLocalMaterial('lab_report', 'report'))!
  expect(material).toMatchObject({
    state: 'saved',
    image_json: '{"path":"/files/report.jpg","sha256":null,"sizeBytes":null}',
  })
  expect(JSON.parse(material.draft_json).report).toMatchObject({ id: 'report', patientName: '安' })
  expect(JSON.parse(material.legacy_json!)).toMatchObject({ state: 'pending_server' })
  expect(await db.all('SELECT operation FROM local_material_jobs ORDER BY operation')).toEqual([
    { operation: 'image' },
    { operation: 'receipt' },
  ])
})

test('a line keeps the indicator of its review, and takes the one it got later if it had none', async () => {
  const lines: ReportItem[] = [
    { ...crp, id: 'decided' },
    { ...remark, id: 'untracked', matchReason: '[user_untracked]' },
    { ...remark, id: 'open' },
  ]
  const request = requestOf('report', lines)
  const later = request.reviewItems.map((item) => ({ ...item, indicatorKey: 'esr' }))
  await enqueueReportSave({
    ...request,
    reviewSnapshot: createReportReviewSnapshot('report', later),
  })
  await migrateLegacyReportSaves()
  const { draft_json: draft } = (await getLocalMaterial('lab_report', 'report'))!
  const { items } = JSON.parse(draft) as { items: ReportItem[] }
  expect(items.map(({ indicatorKey }) => indicatorKey ?? null)).toEqual(['crp', null, 'esr'])
})

test('the oldest eight are moved at a time, or the one that is named', async () => {
  for (let n = 0; n < 12; n += 1) {
    await enqueueReportSave(requestOf(`report-${n}`))
    await db.run('UPDATE report_save_outbox SET created_at = ? WHERE report_id = ?', [
      `2024-01-${31 - n}`,
      `report-${n}`,
    ])
  }
  await migrateLegacyReportSaves('report-0')
  await migrateLegacyReportSaves()
  const left = await readOutbox()
  expect(left).toMatchObject([
    { report_id: 'report-1' },
    { report_id: 'report-2' },
    { report_id: 'report-3' },
  ])
})

const paperWith = (resultRaw: string) => ({
  report: { id: 'report' },
  items: [{ ...crp, id: 'report:crp', resultRaw }],
})
const receive = () =>
  receiveLocalMaterial({
    protocol: 'local_material_v1',
    kind: 'lab_report',
    sourceId: 'report',
    sourceVersion: null,
    data: paperWith('1'),
    image: null,
  })
const remove = () => db.transaction((tx) => markLocalMaterialDeleted('lab_report', 'report', tx))
const edit = () => persistMaterialDraft('lab_report', 'report', paperWith('7'))
const save = () => saveLocalMaterial('lab_report', 'report')

test.each([
  ['received', [receive], '5.6'],
  ['edited', [receive, edit], '7'],
  ['saved', [receive, edit, save], '7'],
  ['deleted', [remove], undefined],
])('a waiting save of a report that was %s as a paper too', async (_, changes, result) => {
  for (const change of changes) await change()
  await enqueueReportSave(requestOf('report', [crp]))
  await migrateLegacyReportSaves()
  const expected = result ? [{ line: 'report:crp', result }] : []
  expect(await readResults()).toEqual(expected)
  expect(await db.all('SELECT status FROM lab_reports')).toEqual(
    expected.map(() => ({ status: 'verified' })),
  )
  expect(await readOutbox()).toEqual([])
})

test('a report that was deleted while it waited is deleted at the service, and stays away', async () => {
  await enqueueReportSave(requestOf('report'))
  await markReportSavePendingDelete('report')
  await migrateLegacyReportSaves()
  expect(await getLocalMaterial('lab_report', 'report')).toMatchObject({ state: 'deleted' })
  expect(await db.all('SELECT operation FROM local_material_jobs')).toEqual([
    { operation: 'delete' },
  ])
  expect(await db.all('SELECT * FROM lab_reports')).toEqual([])
  expect(await readOutbox()).toEqual([])
})

const lost: ReportItem = { ...crp, trendAssignmentMode: 'existing', trendTargetMetricId: 'gone' }

test.each([
  ['nothing to review', { reviewItems: undefined }, null],
  ['a line for a trend that is gone', { reviewItems: [lost] }, 'draft'],
])('a save with %s is left to the person after three attempts', async (_, part, state) => {
  await enqueueReportSave({ ...requestOf('report'), ...part } as ReportSaveRequest)
  await db.exec(`UPDATE report_save_outbox SET attempts = 5, last_error_code = 'NETWORK'`)
  await enqueueReportSave(requestOf('next'))
  const outcomes = []
  for (let call = 1; call <= 4; call += 1) {
    await migrateLegacyReportSaves()
    outcomes.push(...(await readOutbox()))
  }
  const failed = (attempts: number, code: string) => ({
    report_id: 'report',
    state: 'needs_attention',
    attempts,
    last_error_code: `LOCAL_MIGRATION_${code}`,
  })
  expect(outcomes).toEqual([
    failed(1, 'RETRY'),
    failed(2, 'RETRY'),
    failed(3, 'BLOCKED'),
    failed(3, 'BLOCKED'),
  ])
  expect(await db.all('SELECT server_id, status FROM lab_reports ORDER BY server_id')).toEqual([
    { server_id: 'next', status: 'verified' },
    { server_id: 'report', status: 'needs_attention' },
  ])
  expect((await getLocalMaterial('lab_report', 'report'))?.state ?? null).toBe(state)
  expect(await readResults()).toHaveLength(2)
})

test('waiting saves move while a repair waits for them, and rest while it works', async () => {
  await enqueueReportSave(requestOf('report'))
  await db.exec(`
    INSERT INTO lab_history_repair_runs (id, client_run_id, status, total_reports, started_at, updated_at)
      VALUES ('run', 'run', 'processing', 1, '', '')`)
  const before = await readWholeRecord(db)
  await expect(migrateLegacyReportSaves()).rejects.toThrow('LAB_HISTORY_REPAIR_IN_PROGRESS')
  expect(await readWholeRecord(db)).toEqual(before)
  await db.exec("UPDATE lab_history_repair_runs SET status = 'preparing_local'")
  await migrateLegacyReportSaves()
  expect(await readResults()).toHaveLength(2)
})
