import { beforeEach, expect, test, vi } from 'vitest'
import type { Database } from '@/platform/database.types'
import type {
  LocalMaterialDelivery,
  LocalMaterialRow,
  MaterialKind,
} from '@/reports/papers/material-records'
import {
  discardLocalLabReportDraft,
  getLocalMaterial,
  markLocalMaterialDeleted,
  persistMaterialDraft,
  receiveLocalMaterial,
  saveLocalMaterial,
} from '@/reports/papers/material-store'
import type { LabReportMaterialData } from '@/results/lab-report-data'
import type { ReportItem } from '@/results/report-item'
import { parseReportReviewSnapshot } from '@/results/review-snapshot'
import { clearCurrentUser, getCurrentUserId, getDb, setCurrentUser } from '@/store/local-db'
import { syncLocalReportMembershipsInTransaction } from '@/user-metrics/membership-write-back'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import type { UserMetricMembership } from '@/user-metrics/records'

const VERSION = 'a'.repeat(64)

let db: Database

beforeEach(async () => {
  db = await openNewRecord()
})

const line = (id: string, resultRaw: string): ReportItem => ({
  id,
  reportId: 'report',
  rawName: `指标${id}`,
  resultRaw,
  unitRaw: 'mg/L',
  verificationStatus: 'verified',
})
const received: LabReportMaterialData = {
  report: {
    id: 'report',
    patientName: '安',
    hospitalName: '云汀医院',
    collectedAt: '2026-01-05T08:00:00.000Z',
    createdAt: '2026-01-06T08:00:00.000Z',
  },
  items: [line('a', '1'), line('b', '2')],
}
const delivery: LocalMaterialDelivery = {
  protocol: 'local_material_v1',
  kind: 'lab_report',
  sourceId: 'report',
  sourceVersion: VERSION,
  data: received,
  image: { path: '/files/report.jpg', sha256: null, sizeBytes: null },
}

/** The received report with another result of the line. */
const withResult = (id: string, resultRaw: string, data = received): LabReportMaterialData => ({
  ...data,
  items: data.items.map((item) => (item.id === id ? { ...item, resultRaw } : item)),
})

const readMaterial = async (kind: MaterialKind = 'lab_report', id = 'report') =>
  (await getLocalMaterial(kind, id))!

const listJobs = async () => {
  const jobs = await db.all<{ operation: string }>(
    'SELECT operation FROM local_material_jobs ORDER BY operation',
  )
  return jobs.map(({ operation }) => operation).join(' ')
}

const change = (columns: string) => db.exec(`UPDATE local_materials SET ${columns}`)

const deleteMaterial = (kind: MaterialKind = 'lab_report', id = 'report') =>
  db.transaction((tx) => markLocalMaterialDeleted(kind, id, tx))

/** As if the person had put the result of the first line onto the trend of the second. */
async function moveResult() {
  const record = await getDb()
  await record.transaction(async (tx) => {
    const target = await tx.first<{ metric_id: string }>(
      "SELECT metric_id FROM user_metric_memberships WHERE source_report_item_id = 'b'",
    )
    const metricId = target!.metric_id
    await tx.run(
      "UPDATE user_metric_memberships SET metric_id = ? WHERE source_report_item_id = 'a'",
      [metricId],
    )
    const moved = { metricId, sourceReportId: 'report', sourceReportItemId: 'a' }
    await syncLocalReportMembershipsInTransaction(tx, [moved as UserMetricMembership])
  })
}

/** The phone dies before so many transactions more, and the app is started anew when it is asked to go on. */
async function goThroughJourney(transactionsUntilEnd: number) {
  db = await openNewRecord()
  const transaction = db.transaction.bind(db)
  let left = transactionsUntilEnd
  vi.spyOn(db, 'transaction').mockImplementation((work) =>
    left-- > 0 ? transaction(work) : Promise.reject(new Error('DIED')),
  )
  let deaths = 0
  const live = async (step: () => Promise<unknown>, afterDeath = step) => {
    const failure = await step().then(
      () => null,
      (error: Error) => error,
    )
    if (!failure) return
    if (failure.message !== 'DIED') throw failure
    deaths += 1
    const userId = getCurrentUserId()!
    clearCurrentUser()
    setCurrentUser(userId)
    await afterDeath()
  }
  const saveDraft = () => saveLocalMaterial('lab_report', 'report')

  const first = withResult('a', '1.5')
  await live(() => receiveLocalMaterial(delivery, 'file:///report.jpg'))
  await live(() => persistMaterialDraft('lab_report', 'report', first, null, received))
  await live(
    () => saveLocalMaterial('lab_report', 'report', first, { baseline: received }),
    saveDraft,
  )
  const second = withResult('b', '2.5', first)
  await live(moveResult)
  await live(() => persistMaterialDraft('lab_report', 'report', second, null, first))
  await live(
    () => saveLocalMaterial('lab_report', 'report', second, { baseline: first }),
    saveDraft,
  )
  return deaths
}

test('neither an edit nor a change made meanwhile is lost, whenever the phone dies', async () => {
  const deaths: number[] = []
  for (let transactions = 0; transactions <= 8; transactions++) {
    deaths.push(await goThroughJourney(transactions))
    const record = await getDb()
    const results = await record.all(`
      SELECT report_item_id AS line, raw_value AS result, metric_id = (
          SELECT metric_id FROM user_metric_memberships WHERE source_report_item_id = 'b'
        ) AS isOnTrendOfB
      FROM user_lab_concept_observations observation
      JOIN user_metric_memberships ON source_observation_id = observation.id
      ORDER BY line`)
    expect(results).toEqual([
      { line: 'a', result: '1.5', isOnTrendOfB: 1 },
      { line: 'b', result: '2.5', isOnTrendOfB: 1 },
    ])
    const reports = await record.all<{ review_snapshot_json: string }>('SELECT * FROM lab_reports')
    expect(reports).toMatchObject([
      {
        server_id: 'report',
        image_uri: 'file:///report.jpg',
        hospital_name: '云汀医院',
        report_date: '2026-01-05',
        created_at: '2026-01-06T08:00:00.000Z',
      },
    ])
    const material = await readMaterial()
    const draft = JSON.parse(material.draft_json)
    expect(draft.report).toMatchObject({ patientName: '安' })
    expect(parseReportReviewSnapshot(reports[0]!.review_snapshot_json)!.items).toEqual(draft.items)
    expect(material).toMatchObject({ state: 'saved', committed_revision: material.local_revision })
  }
  expect(deaths).toEqual([1, 1, 1, 1, 1, 1, 1, 1, 0])
})

test('a paper is received once, and never again after it was deleted', async () => {
  const local = { ...received, report: { ...received.report, imageUrl: 'file:///report.jpg' } }
  await db.exec("INSERT INTO local_upload_assets VALUES ('report', 'file:///sent.jpg', '')")
  const row = await receiveLocalMaterial({ ...delivery, data: local }, 'file:///report.jpg')
  expect(row).toMatchObject({ state: 'draft', source_version: VERSION, local_revision: 0 })
  expect(JSON.parse(row.original_json).report).toEqual({ ...received.report, imageUrl: null })
  expect(row.draft_json).toBe(row.original_json)
  expect(await db.all('SELECT * FROM local_upload_assets')).toEqual([])
  expect(await listJobs()).toBe('image')

  expect(await receiveLocalMaterial({ ...delivery, sourceVersion: null })).toEqual(row)

  await deleteMaterial()
  expect(await receiveLocalMaterial(delivery)).toMatchObject({
    state: 'deleted',
    draft_json: '{}',
    image_uri: null,
    image_json: null,
    source_version: VERSION,
    local_revision: 1,
  })
  expect(await listJobs()).toBe('delete')
})

test('a deleted paper takes no edit, and what was never received is deleted all the same', async () => {
  await deleteMaterial()
  const row = await readMaterial()
  const seed = { data: received, imageUri: null }
  await persistMaterialDraft('lab_report', 'report', received, seed, received)
  await expect(saveLocalMaterial('lab_report', 'report', received)).rejects.toThrow(
    'LOCAL_MATERIAL_DELETED',
  )
  await expect(discardLocalLabReportDraft('report')).rejects.toThrow('LOCAL_MATERIAL_DELETED')
  expect(await readMaterial()).toEqual(row)
  expect(await listJobs()).toBe('delete')
})

test('edits count until they are saved or discarded', async () => {
  const revisions = async () => {
    const { local_revision, committed_revision } = await readMaterial()
    return [local_revision, committed_revision]
  }
  const seed = { data: received, imageUri: null }
  await persistMaterialDraft('lab_report', 'report', received, seed)
  expect(await revisions()).toEqual([0, 0])
  await persistMaterialDraft('lab_report', 'report', withResult('a', '5'))
  await saveLocalMaterial('lab_report', 'report')
  expect(await revisions()).toEqual([2, 2])
  await persistMaterialDraft('lab_report', 'report', withResult('a', '6'))
  expect(await revisions()).toEqual([3, 2])

  await discardLocalLabReportDraft('report')
  expect(await revisions()).toEqual([4, 4])
  const { report, items } = JSON.parse((await readMaterial()).draft_json)
  expect(report).toMatchObject({ patientName: '安', collectedAt: '2026-01-05', status: 'verified' })
  expect(items).toMatchObject([{ resultRaw: '5' }, { resultRaw: '2' }])
})

test('a saved report that was only opened for editing has no unsaved edits', async () => {
  await receiveLocalMaterial(delivery)
  await saveLocalMaterial('lab_report', 'report')
  const saved = await readMaterial()
  await persistMaterialDraft('lab_report', 'report', received, null, received)
  expect(await readMaterial()).toEqual(saved)

  await persistMaterialDraft('lab_report', 'report', withResult('a', '5'), null, received)
  await persistMaterialDraft('lab_report', 'report', received, null, received)
  expect(JSON.parse((await readMaterial()).draft_json)).toMatchObject({ items: received.items })
})

test('a report of an earlier version has no unsaved edits once its first ones are discarded', async () => {
  await receiveLocalMaterial(delivery)
  await saveLocalMaterial('lab_report', 'report')
  await db.exec('DELETE FROM local_materials')
  const seed = { data: received, imageUri: null }
  await persistMaterialDraft('lab_report', 'report', withResult('a', '5'), seed, received)
  await discardLocalLabReportDraft('report')
  const { local_revision, committed_revision } = await readMaterial()
  expect(committed_revision).toBe(local_revision)
})

test('a draft that was never saved is discarded for what was received', async () => {
  await receiveLocalMaterial(delivery)
  await persistMaterialDraft('lab_report', 'report', withResult('a', '5'))
  await discardLocalLabReportDraft('report')
  const row = await readMaterial()
  expect(row.draft_json).toBe(row.original_json)
  await discardLocalLabReportDraft('unknown')
})

test.each([
  ['is no list', undefined],
  ['has a line without id', [line('', '1')]],
  ['has two lines of one id', [line('a', '1'), line('a', '2')]],
])('a report that %s stays a draft', async (_, items) => {
  await receiveLocalMaterial(delivery)
  const data = { ...received, items: items as ReportItem[] }
  await expect(saveLocalMaterial('lab_report', 'report', data)).rejects.toThrow(
    'LOCAL_MATERIAL_ROW_IDS_INVALID',
  )
  const row = await readMaterial()
  expect(row).toMatchObject({ state: 'draft', local_revision: 1, committed_revision: 0 })
  expect(JSON.parse(row.draft_json)).toEqual(data)
  expect(await db.all('SELECT * FROM lab_reports')).toEqual([])
})

const recovered = (sourceId: string) =>
  `'{"protocol":"legacy_account_recovery_v4","sourceId":"${sourceId}","requestJson":"{}"}'`

test.each([
  ['never heard of it', `acknowledged_version = NULL`, 'receipt'],
  ['knows this version', `acknowledged_version = source_version`, ''],
  ['knows an earlier version', `acknowledged_version = 'earlier'`, 'receipt'],
  ['has none', `acknowledged_version = 'server_absent', source_version = NULL`, ''],
  ['saved it before', `source_version = NULL, legacy_json = ${recovered('report')}`, ''],
  ['saved another', `source_version = NULL, legacy_json = ${recovered('other')}`, 'receipt'],
  ['left no readable trace', `source_version = NULL, legacy_json = '{'`, 'receipt'],
  ['has its unchecked image', `acknowledged_version = source_version, image_json = '{}'`, 'image'],
])('a save leaves to do at a service that %s: %s', async (_, columns, jobs) => {
  await receiveLocalMaterial({ ...delivery, image: null })
  await change(columns)
  await saveLocalMaterial('lab_report', 'report')
  expect(await listJobs()).toBe(jobs)
})

test('no report is saved while a repair works, nor after a switch to another account', async () => {
  await receiveLocalMaterial(delivery)
  await db.exec(`
    INSERT INTO lab_history_repair_runs (id, client_run_id, status, total_reports, started_at, updated_at)
      VALUES ('run', 'run', 'applying', 1, '', '')`)
  const edit = withResult('a', '5')
  await expect(saveLocalMaterial('lab_report', 'report', edit)).rejects.toThrow(
    'LAB_HISTORY_REPAIR_IN_PROGRESS',
  )
  await db.exec('DELETE FROM lab_history_repair_runs')
  const before = await readMaterial()
  const saving = saveLocalMaterial('lab_report', 'report', edit)
  const other = await openNewRecord()
  await expect(saving).rejects.toThrow('LOCAL_DB_ACCOUNT_CHANGED')
  expect(await db.all<LocalMaterialRow>('SELECT * FROM local_materials')).toEqual([before])
  expect(await other.all('SELECT * FROM local_materials')).toEqual([])
})

test('a medical record keeps its first date and its image when it is saved again', async () => {
  const record = {
    id: 'record',
    visitDate: '2026-01-05',
    diagnosis: '狼疮性肾炎',
    prescribedMedications: [{ name: '羟氯喹' }],
    createdAt: '2026-01-06T08:00:00.000Z',
  }
  const paper = { ...delivery, kind: 'medical_record', sourceId: 'record', data: record } as const
  await expect(saveLocalMaterial('medical_record', 'record', record)).rejects.toThrow(
    'LOCAL_MATERIAL_NOT_RECEIVED',
  )
  await receiveLocalMaterial(paper, 'file:///record.jpg')
  await saveLocalMaterial('medical_record', 'record')
  await change('image_uri = NULL')
  const edit = { ...record, diagnosis: null, notes: '复诊', createdAt: null }
  await saveLocalMaterial('medical_record', 'record', edit)
  expect(await db.all('SELECT * FROM medical_records')).toMatchObject([
    {
      image_uri: 'file:///record.jpg',
      document_type: 'medical_record',
      visit_date: '2026-01-05',
      diagnosis: null,
      notes: '复诊',
      prescribed_medications: '[{"name":"羟氯喹"}]',
      created_at: '2026-01-06T08:00:00.000Z',
    },
  ])
})

test('a medical document keeps what only its sections told', async () => {
  const document = {
    id: 'document',
    titleRaw: '超声报告',
    departmentName: '超声科',
    sections: [
      { id: '1', labelRaw: '医院', valueRaw: '云汀医院', order: 0 },
      { id: '2', labelRaw: null, valueRaw: '姓名：安 科室：肾内科 日期：2026.1.5\n正常', order: 1 },
    ],
    extractionVersion: 3,
  }
  const paper = { ...delivery, kind: 'medical_document', data: document } as const
  await receiveLocalMaterial({ ...paper, sourceId: 'document' })
  await saveLocalMaterial('medical_document', 'document')
  expect(await db.all('SELECT * FROM medical_documents')).toMatchObject([
    {
      id: 'document',
      hospital_name: '云汀医院',
      department_name: '超声科',
      document_date: '2026-01-05',
      sections_json: '[{"id":"2","labelRaw":null,"valueRaw":"正常","order":0}]',
      raw_text: '超声报告\n\n正常',
      extraction_version: 3,
    },
  ])
})
