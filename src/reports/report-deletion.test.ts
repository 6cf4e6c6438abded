import { beforeEach, expect, test } from 'vitest'
import type { Database } from '@/platform/database.types'
import { files } from '@/platform/files'
import { keyValue } from '@/platform/key-value'
import { changeInManyLives } from '@/reports/dying-phone.fixture'
import { getLocalMaterial } from '@/reports/papers/material-store'
import {
  clearLocalObservationsByReport,
  deleteLocalLabReport,
  deleteLocalLabReportByServerId,
  deleteObservation,
} from '@/reports/report-deletion'
import { crp, iron, readResults, saveReviewedReport } from '@/reports/saved-report.fixture'
import { cloudBackupAssetsAreDirty } from '@/store/backup-signals'
import {
  cloudBackupDeletionIntentKey,
  getCloudBackupDatabaseInstanceId,
} from '@/store/deletion-intents'
import { getCurrentUserId } from '@/store/local-db'
import type { NewUserMetric } from '@/user-metrics/changes/custom-metrics'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import { createUserMetric } from '@/user-metrics/repository'

const PHOTO = `${files.documentDirectory}local-material-images/ana/report.jpg`

let db: Database

beforeEach(async () => {
  db = await openNewRecord()
  await saveReviewedReport([crp, iron])
  await saveReviewedReport(
    [
      { ...crp, id: 'crp 2' },
      { ...iron, id: 'iron 2' },
    ],
    { id: 'other' },
  )
  await files.writeText(PHOTO, 'photo')
  await db.run("UPDATE lab_reports SET image_uri = ? WHERE server_id = 'report'", [PHOTO])
})

const count = async (table: string) =>
  (await db.first<{ rows: number }>(`SELECT count(*) AS rows FROM ${table}`))!.rows

const readIntents = async () =>
  JSON.parse((await keyValue.get(cloudBackupDeletionIntentKey(getCurrentUserId()!))) ?? 'null')

test('a report goes with all that came from it, and with nothing of another', async () => {
  const others = (await readResults(db)).filter(({ line }) => line.endsWith('2'))
  const copy = PHOTO.replace('report', 'copy')
  await files.writeText(copy, 'photo')
  await db.run("UPDATE local_materials SET image_uri = ? WHERE source_id = 'report'", [copy])
  await deleteLocalLabReportByServerId('report')
  expect(await readResults(db)).toEqual(others)
  expect(await db.all('SELECT server_id FROM lab_reports')).toEqual([{ server_id: 'other' }])
  expect(await db.all('SELECT id FROM user_lab_concepts')).toEqual([
    { id: 'local-concept:other:iron 2' },
  ])
  expect(await count('user_metric_memberships')).toBe(2)
  expect([await files.info(PHOTO), await files.info(copy)]).toEqual([null, null])

  // The service and the backup are still to hear of it.
  expect(await getLocalMaterial('lab_report', 'report')).toMatchObject({
    state: 'deleted',
    draft_json: '{}',
  })
  expect(
    await db.all("SELECT operation FROM local_material_jobs WHERE source_id = 'report'"),
  ).toEqual([{ operation: 'delete' }])
  expect(await readIntents()).toMatchObject({
    intents: [{ resourceType: 'lab_report', resourceId: 'report', status: 'committed' }],
  })
  expect(cloudBackupAssetsAreDirty(getCurrentUserId()!)).toBe(true)
})

test('a trend that showed only results of deleted reports leaves its name to another', async () => {
  const ownIron: NewUserMetric = {
    displayName: iron.rawName,
    valueKind: 'numeric',
    standardUnitRaw: null,
    referenceLow: null,
    referenceHigh: null,
  }
  await deleteLocalLabReportByServerId('report')
  await expect(createUserMetric(ownIron)).rejects.toThrow('USER_METRIC_ALREADY_EXISTS')
  await deleteLocalLabReportByServerId('other')
  await createUserMetric(ownIron)
  await expect(createUserMetric(ownIron)).rejects.toThrow('USER_METRIC_ALREADY_EXISTS')
})

test('a report is deleted as a whole or not at all', async () => {
  // Made by the first deletion, whatever becomes of that.
  await getCloudBackupDatabaseInstanceId()
  const deaths = await changeInManyLives(db, async () => {
    expect(await files.info(PHOTO)).not.toBeNull()
    await deleteLocalLabReportByServerId('report')
  })
  expect(deaths).toBeGreaterThan(8)
  expect((await readIntents()).intents).toHaveLength(1)
})

test('what is left of a report without its row goes too, and its photo', async () => {
  await db.exec("DELETE FROM lab_reports WHERE server_id = 'report'")
  await db.run("UPDATE local_materials SET image_uri = ? WHERE source_id = 'report'", [PHOTO])
  await deleteLocalLabReportByServerId('report')
  expect(await readResults(db)).toMatchObject([{ line: 'crp 2' }, { line: 'iron 2' }])
  expect(await files.info(PHOTO)).toBeNull()
})

test('a report is known by the id of the phone too, even if the service never had it', async () => {
  const saved = await db.first<{ id: string }>(
    "SELECT id FROM lab_reports WHERE server_id = 'report'",
  )
  await deleteLocalLabReport(saved!.id)
  expect(await readResults(db)).toMatchObject([{ line: 'crp 2' }, { line: 'iron 2' }])

  await db.exec("INSERT INTO lab_reports (id) VALUES ('never sent')")
  await deleteLocalLabReport('never sent')
  expect(await count('lab_reports')).toBe(1)
  expect(await count('local_materials')).toBe(2)
})

test('nothing is deleted, and no intent left, while a repair works on the reports', async () => {
  await db.exec(`
    INSERT INTO lab_history_repair_runs (id, client_run_id, status, total_reports, started_at, updated_at)
      VALUES ('run', 'run', 'queued', 1, '', '')`)
  await expect(deleteLocalLabReportByServerId('report')).rejects.toThrow(
    'LAB_HISTORY_REPAIR_IN_PROGRESS',
  )
  expect(await count('lab_reports')).toBe(2)
  expect(await readIntents()).toBeNull()
})

test('results go with their places on trends', async () => {
  await deleteObservation('local-obs:report:crp')
  expect(await readResults(db)).toMatchObject([
    { line: 'crp 2' },
    { line: 'iron' },
    { line: 'iron 2' },
  ])
  await clearLocalObservationsByReport('report')
  expect(await readResults(db)).toMatchObject([{ line: 'crp 2' }, { line: 'iron 2' }])
  expect(await count('user_metric_memberships')).toBe(2)
  expect(await count('lab_reports')).toBe(2)
})
