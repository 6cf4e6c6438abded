import { afterEach, beforeEach, expect, test } from 'vitest'
import { clearExportTestData, seedExportTestData } from '@/dev-seed/export-data'
import { runSampleSet, sampleSets } from '@/dev-seed/sample-sets'
import { metricsApi } from '@/metrics/metrics-store'
import { runClock, stopClock } from '@/platform/clock.node'
import type { Database } from '@/platform/database.types'
import { files } from '@/platform/files'
import { listLocalLabReportsWithCounts } from '@/reports/lab-report-store'
import { trendsApi } from '@/trends/trends-api'
import { runUserMetricGroupingMigration } from '@/user-metrics/older-versions/grouping-migration'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

let db: Database

beforeEach(async () => {
  db = await openNewRecord()
  stopClock('2026-06-01T00:30:00')
  await db.run("INSERT INTO daily_checkins (id, date, note) VALUES ('own', '2026-05-01', 'Mine')")
})
afterEach(runClock)

test('every result reaches its trend, also in an account that was signed in before', async () => {
  await runUserMetricGroupingMigration()
  const set = sampleSets.find(({ run }) => run === seedExportTestData)!
  await runSampleSet(set)
  await runSampleSet(set)

  const reports = await db.all<{ uri: string | null }>('SELECT image_uri AS uri FROM lab_reports')
  for (const { uri } of reports) expect(await files.info(uri!)).toMatchObject({ kind: 'file' })

  const { data: trends } = await trendsApi.listUniversal()
  expect(trends).toHaveLength(22)
  expect(trends.reduce((sum, { count }) => sum + count, 0)).toBe(46 + 19)
  const { data: c3 } = await trendsApi.getTrends('test-ind-c3')
  expect(c3.observations.map(({ normalizedValue }) => normalizedValue)).toEqual([
    0.61, 0.52, 0.74, 0.71, 1.02, 0.88, 0.68, 0.82,
  ])
  const { data: boards } = await metricsApi.getCategories()
  const activity = boards.find(({ category }) => category === 'activity')!
  expect(activity.indicators.map(({ latest }) => latest.rawValue)).toEqual(['148', '0.82', '0.09'])
})

test('the days before today are filled, but for those on which the person checked in', async () => {
  await seedExportTestData()
  const days = await db.all<{ date: string; symptoms: string; note: string | null }>(
    'SELECT date, symptoms, note FROM daily_checkins ORDER BY date',
  )
  expect(days).toHaveLength(45)
  expect(days.at(-1)).toMatchObject({
    date: '2026-06-01',
    symptoms: '{"fatigue":"good","jointDiscomfort":"mild"}',
    note: null,
  })
  expect(days.find(({ date }) => date === '2026-05-01')).toMatchObject({ note: 'Mine' })
})

test('removing the sample data leaves what is the person’s own', async () => {
  await seedExportTestData()
  await clearExportTestData()
  expect(await listLocalLabReportsWithCounts()).toEqual([])
  for (const table of [
    'medical_records',
    'medications',
    'observations',
    'manual_timeline_records',
    'manual_timeline_medications',
    'user_metrics',
  ]) {
    expect(await db.all(`SELECT * FROM ${table}`)).toEqual([])
  }
  expect(await db.all('SELECT id FROM daily_checkins')).toEqual([{ id: 'own' }])
})
