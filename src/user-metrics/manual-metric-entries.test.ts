import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Database } from '@/platform/database.types'
import { keyValue } from '@/platform/key-value'
import { cloudBackupDeletionIntentKey } from '@/store/deletion-intents'
import { getCurrentUserId } from '@/store/local-db'
import {
  addManualMetricEntry,
  deleteManualMetricEntry,
  listManualMetricEntries,
  listRecentManualMetricHospitals,
  updateManualMetricEntry,
} from '@/user-metrics/manual-metric-entries'
import type { ManualMetricEntryInput } from '@/user-metrics/manual-metric-values'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

let db: Database

beforeEach(async () => {
  db = await openNewRecord()
  await db.exec(`
    INSERT INTO user_metrics (id, concept_id, display_name, normalized_name, value_kind, created_at, updated_at)
    VALUES ('a', 'a', '', '', 'numeric', '', ''), ('b', 'b', '', '', 'numeric', '', '')`)
})

afterEach(() => vi.unstubAllEnvs())

const mergeIntoB = () =>
  db.exec("UPDATE user_metrics SET state = 'merged', merged_into_id = 'b' WHERE id = 'a'")

const typed = (metricId: string, known: Partial<ManualMetricEntryInput> = {}) => ({
  metricId,
  inputKind: 'numeric' as const,
  observedDate: '2026-01-05',
  resultRaw: '5',
  normalizedValue: 5,
  normalizedUnit: null,
  referenceLow: null,
  referenceHigh: null,
  sourceKind: 'manual_self' as const,
  hospitalName: null,
  doctorName: null,
  departmentName: null,
  note: null,
  ...known,
})

test('a value stays on its series when that is merged, and is edited through the one that draws it', async () => {
  const older = await addManualMetricEntry(typed('a'))
  const newer = await addManualMetricEntry(typed('b', { observedDate: '2026-01-06' }))
  await mergeIntoB()
  await expect(addManualMetricEntry(typed('a'))).rejects.toThrow('MANUAL_METRIC_TARGET_NOT_FOUND')
  await expect(updateManualMetricEntry(older.id, typed('a'))).rejects.toThrow(
    'MANUAL_METRIC_TARGET_MISMATCH',
  )
  const change = typed('b', { resultRaw: '6', normalizedValue: 6 })
  const updated = await updateManualMetricEntry(older.id, change)
  expect(updated).toMatchObject({ metricId: 'a', normalizedValue: 6, createdAt: older.createdAt })
  expect(await listManualMetricEntries('b')).toEqual([newer, updated])
  expect(await listManualMetricEntries('a')).toEqual([])
})

test('a value that was corrected on another phone while it was open stays corrected', async () => {
  const found = typed('a', { resultRaw: '50', normalizedValue: 50 })
  const { id } = await addManualMetricEntry(found)
  await updateManualMetricEntry(id, typed('a', { resultRaw: '5.0', note: '晨起' }))
  await updateManualMetricEntry(id, { ...found, note: '空腹' }, found)
  expect(await listManualMetricEntries('a')).toMatchObject([
    { resultRaw: '5.0', normalizedValue: 5, note: expect.stringMatching(/晨起\n空腹|空腹\n晨起/) },
  ])
})

test('a value that is corrected on a journey stays on its day at home', async () => {
  vi.stubEnv('TZ', 'Asia/Shanghai')
  const { id, observedAt } = await addManualMetricEntry(typed('a'))
  vi.stubEnv('TZ', 'Asia/Bangkok')
  const found = typed('a', { observedDate: '2026-01-04' })
  await updateManualMetricEntry(id, { ...found, note: '空腹' }, found)
  expect(await listManualMetricEntries('a')).toMatchObject([{ observedAt, note: '空腹' }])
})

test('a value is deleted once', async () => {
  const { id } = await addManualMetricEntry(typed('a'))
  const readIntents = () => keyValue.get(cloudBackupDeletionIntentKey(getCurrentUserId()!))
  await deleteManualMetricEntry(id)
  const intents = await readIntents()
  expect(JSON.parse(intents!).intents).toMatchObject([{ resourceId: id, status: 'committed' }])
  await expect(deleteManualMetricEntry(id)).rejects.toThrow('MANUAL_METRIC_ENTRY_NOT_FOUND')
  await expect(updateManualMetricEntry(id, typed('a'))).rejects.toThrow(
    'MANUAL_METRIC_ENTRY_NOT_FOUND',
  )
  expect(await readIntents()).toBe(intents)
})

test('the hospitals of the latest visits are offered', async () => {
  await db.exec(`
    INSERT INTO lab_reports (id, hospital_name, report_date, created_at)
    VALUES ('1', '云汀医院', '2025-01-05', '2026-02-01'), ('2', ' ', '2026-03-01', '');
    INSERT INTO medical_records (id, hospital_name, visit_date, created_at)
    VALUES ('1', '澜川医院', '2025-06-01', ''), ('2', '禾屿医院', NULL, '2025-12-01')`)
  const atHospital = { sourceKind: 'manual_hospital' as const, hospitalName: '云汀医院' }
  await addManualMetricEntry(typed('a', atHospital))
  expect(await listRecentManualMetricHospitals()).toEqual(['云汀医院', '禾屿医院', '澜川医院'])
  expect(await listRecentManualMetricHospitals(0)).toEqual(['云汀医院'])
})
