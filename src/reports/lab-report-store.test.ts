import { beforeEach, expect, test } from 'vitest'
import type { Database } from '@/platform/database.types'
import {
  bulkSaveObservations,
  getLocalLabReportByServerId,
  getLocalReportDisplayItemCount,
  listLocalLabReports,
  listLocalLabReportsWithCounts,
  listLocalObservationsByReport,
  saveLabReport,
  updateLocalLabReportImage,
  updateLocalReportReviewSnapshot,
} from '@/reports/lab-report-store'
import { crp, iron, saveReviewedReport } from '@/reports/saved-report.fixture'
import { createReportReviewSnapshot } from '@/results/review-snapshot'
import { cloudBackupAssetUriIsInvalidated } from '@/store/backup-signals'
import { getCurrentUserId } from '@/store/local-db'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

let db: Database

beforeEach(async () => {
  db = await openNewRecord()
})

test.each([
  ['all lines of the report', null, 2],
  ['its results when the lines are lost', '', 1],
  ['its results when the lines cannot be read', '{', 1],
  ['its results when the lines are in a form to come', '{"version":8,"items":[1,2]}', 1],
  ['its results when there are no lines', '{"version":7}', 1],
])('a report counts %s', async (_, snapshot, count) => {
  await saveReviewedReport([crp, iron])
  if (snapshot !== null) await db.run('UPDATE lab_reports SET review_snapshot_json = ?', [snapshot])
  expect(await listLocalLabReportsWithCounts()).toMatchObject([
    { serverId: 'report', hospitalName: '云汀医院', observationCount: count },
  ])
  const report = await getLocalLabReportByServerId('report')
  expect(getLocalReportDisplayItemCount(report!, 1)).toBe(count)
})

test('reports are listed newest first, their results by name', async () => {
  await saveReviewedReport([crp], { id: 'old', createdAt: '2020' })
  await saveReviewedReport(
    [
      { ...crp, id: 'x' },
      { ...crp, id: 'y', indicatorKey: 'esr' },
    ],
    {
      id: 'new',
      createdAt: '2026',
    },
  )
  for (const reports of [await listLocalLabReports(), await listLocalLabReportsWithCounts()]) {
    expect(reports.map(({ serverId }) => serverId)).toEqual(['new', 'old'])
  }
  const results = await listLocalObservationsByReport('new')
  expect(results.map(({ indicatorNameZh }) => indicatorNameZh)).toEqual([
    'C反应蛋白',
    '红细胞沉降率',
  ])
  await bulkSaveObservations(results.map((result) => ({ ...result, rawValue: '7' })))
  expect(await listLocalObservationsByReport('new')).toMatchObject([
    { rawValue: '7' },
    { rawValue: '7' },
  ])
  expect(await listLocalObservationsByReport('unknown')).toEqual([])
})

test('a report that is saved again keeps what is not given, but no header', async () => {
  const reviewSnapshot = createReportReviewSnapshot('report', [crp])
  const first = await saveLabReport({
    serverId: 'report',
    imageUri: 'file:///1.jpg',
    hospitalName: '云汀医院',
    reviewSnapshot,
  })
  const again = await saveLabReport({ serverId: 'report', doctorName: '王医生' })
  expect(again).toEqual({ ...first, hospitalName: null, doctorName: '王医生' })

  const lines = createReportReviewSnapshot('report', [crp, iron])
  expect(await updateLocalReportReviewSnapshot('report', lines)).toEqual({
    ...again,
    reviewSnapshotJson: JSON.stringify(lines),
  })
})

test('a new image is backed up; none leaves the old one', async () => {
  await saveLabReport({ serverId: 'report' })
  await updateLocalLabReportImage('report', 'file:///2.jpg')
  await updateLocalLabReportImage('report', '')
  expect(await getLocalLabReportByServerId('report')).toMatchObject({ imageUri: 'file:///2.jpg' })
  expect(cloudBackupAssetUriIsInvalidated(getCurrentUserId()!, 'file:///2.jpg')).toBe(true)
})
