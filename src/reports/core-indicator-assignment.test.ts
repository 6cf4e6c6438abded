import { beforeEach, expect, test, vi } from 'vitest'
import { getLocalIndicatorByKey } from '@/indicators/indicator-search'
import type { Database } from '@/platform/database.types'
import {
  assignLocalObservationsToCoreIndicators,
  assignLocalObservationToCoreIndicator,
} from '@/reports/core-indicator-assignment'
import { changeInManyLives, readWholeRecord } from '@/reports/dying-phone.fixture'
import { getLocalMaterial, saveLocalMaterial } from '@/reports/papers/material-store'
import { crp, iron, readResults, saveReviewedReport } from '@/reports/saved-report.fixture'
import { subscribeCloudBackupSyncRequests } from '@/store/backup-signals'
import { getCurrentUserId } from '@/store/local-db'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const IRON = 'local-private:report:iron'
const ferritin = getLocalIndicatorByKey('ferritin')!
const esr = getLocalIndicatorByKey('esr')!

let db: Database
const requestBackup = vi.fn<() => void>()

beforeEach(async () => {
  db = await openNewRecord()
  await saveReviewedReport([crp, { ...iron, unitRaw: 'µg/L' }])
  requestBackup.mockClear()
  subscribeCloudBackupSyncRequests(getCurrentUserId()!, requestBackup)
})

const readPlaces = () =>
  db.all<{ id: string; created_at: string }>(
    'SELECT * FROM user_metric_memberships ORDER BY source_report_item_id',
  )

test('a private result joins the trend of the indicator that was chosen for it', async () => {
  const [, placeBefore] = await readPlaces()
  const assigned = await assignLocalObservationToCoreIndicator(IRON, ferritin)
  expect(assigned).toMatchObject({
    id: IRON,
    indicatorId: null,
    indicatorKey: 'ferritin',
    indicatorNameZh: ferritin.displayNameZh,
    rawUnit: 'µg/L',
    normalizedValue: 12,
    normalizedUnit: 'ng/mL',
    sourceReportItemId: 'iron',
  })
  expect((await readPlaces())[1]).toMatchObject({
    id: placeBefore!.id,
    created_at: placeBefore!.created_at,
    source_kind: 'core_observation',
    assigned_by: 'user_confirmed',
  })
  const results = await readResults(db)
  expect(results).toMatchObject([
    { line: 'crp', kind: 'core' },
    { line: 'iron', kind: 'core', trend: 'local-project:ferritin' },
  ])
  expect(requestBackup).toHaveBeenCalledOnce()

  // Whatever is saved next starts from the draft, which must say the same.
  await saveLocalMaterial('lab_report', 'report')
  expect(await readResults(db)).toEqual(results)
})

test('several lines of a report are changed in one go', async () => {
  const readRevision = async () => (await getLocalMaterial('lab_report', 'report'))!.local_revision
  const before = await readRevision()
  const assigned = await assignLocalObservationsToCoreIndicators([
    { observationId: IRON, choice: ferritin },
    { observationId: 'local-obs:report:crp', choice: { ...esr, indicatorId: 'service-esr' } },
  ])
  expect(assigned).toMatchObject([
    { id: IRON, indicatorKey: 'ferritin' },
    { indicatorId: 'service-esr', indicatorKey: 'esr' },
  ])
  expect(await readRevision()).toBe(before + 1)
  const report = await db.first<{ json: string }>(
    'SELECT review_snapshot_json AS json FROM lab_reports',
  )
  expect(JSON.parse(report!.json).items).toMatchObject([
    { id: 'crp', indicatorId: 'service-esr', indicatorKey: 'esr', matchReason: '[user_selected]' },
    { id: 'iron', indicatorId: null, indicatorKey: 'ferritin', matchReason: '[user_selected]' },
  ])
})

test('a result that belongs to no report can be assigned too', async () => {
  await db.exec(`
    INSERT INTO observations (id, indicator_name_zh, observed_at, raw_value, created_at)
      VALUES ('old', '铁蛋白', '2020-01-01', '30', '2020')`)
  await assignLocalObservationToCoreIndicator('old', ferritin)
  expect(
    await db.first("SELECT * FROM user_metric_memberships WHERE id LIKE '%old'"),
  ).toMatchObject({
    id: 'local-membership::old',
    source_observation_id: 'old',
    source_report_id: null,
  })
})

test('a result never joins under an id whose deletion sync has carried', async () => {
  await db.run(
    `INSERT INTO record_sync_shadow (entity_type, entity_id, payload_json, server_revision, deleted)
      VALUES ('observations', ?, '{}', 1, 1)`,
    [IRON],
  )
  const { id } = await assignLocalObservationToCoreIndicator(IRON, ferritin)
  expect(id).toMatch(/^local-private:report:iron:\w+$/)
  expect(await readResults(db)).toMatchObject([
    { line: 'crp' },
    { id, trend: 'local-project:ferritin' },
  ])
})

test('assignments are made with what comes after them, or not at all', async () => {
  const assignments = [{ observationId: IRON, choice: ferritin }]
  const before = await readWholeRecord(db)
  const deleteAssigned = assignLocalObservationsToCoreIndicators(assignments, {
    afterAssignments: (tx) => tx.exec('DELETE FROM observations'),
  })
  await expect(deleteAssigned).rejects.toThrow('LOCAL_OBSERVATION_NOT_FOUND')
  expect(await readWholeRecord(db)).toEqual(before)
  expect(requestBackup).not.toHaveBeenCalled()

  const assign = () => assignLocalObservationsToCoreIndicators(assignments)
  expect(await changeInManyLives(db, assign)).toBeGreaterThan(10)
})

test('without assignments, only what comes after them is done', async () => {
  expect(await assignLocalObservationsToCoreIndicators([])).toEqual([])
  expect(requestBackup).not.toHaveBeenCalled()
  const afterAssignments = vi.fn<() => Promise<void>>().mockResolvedValue()
  expect(await assignLocalObservationsToCoreIndicators([], { afterAssignments })).toEqual([])
  expect(afterAssignments).toHaveBeenCalledOnce()
})
