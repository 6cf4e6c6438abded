/*
 * Seeds one record under a stopped clock and checks what came of it: row counts, picture files,
 * flags against ranges, and trends across hospitals. Two further tests call the generators
 * directly with other dates and leave the database alone. The order matters at the end: the
 * refusal needs the record still filled, while the last test opens new records and points the
 * shared db at them.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { seedTenYears } from '@/dev-seed/ten-years'
import { checkInRows } from '@/dev-seed/ten-years/check-ins'
import { handRecordRows } from '@/dev-seed/ten-years/hand-records'
import { makeLabReports } from '@/dev-seed/ten-years/lab-reports'
import { tellLifeCourse } from '@/dev-seed/ten-years/life-course'
import { makeMedicalRecords } from '@/dev-seed/ten-years/papers'
import { resolveLabPointStatus } from '@/indicators/reference-ranges'
import { runClock, stopClock } from '@/platform/clock.node'
import type { Database } from '@/platform/database.types'
import { files } from '@/platform/files'
import { trendsApi } from '@/trends/trends-api'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const TODAY = '2026-03-10'
const LIMIT_MS = 120_000

let db: Database

beforeAll(async () => {
  // The clock stops before the record is opened, since the life is told backwards from today and
  // the exact counts below belong to this day.
  stopClock(`${TODAY}T19:30:00`)
  db = await openNewRecord()
  await seedTenYears()
}, LIMIT_MS)
afterAll(runClock)

/**
 * Reads db at the time of the call, so after a change of account it counts in the new record. The
 * table name goes into the SQL as it is, so pass literals only.
 */
const count = async (table: string) =>
  (await db.first<{ rows: number }>(`SELECT count(*) AS rows FROM ${table}`))!.rows

test('the record holds ten years, and every picture that it names', async () => {
  expect({
    medications: await count('medications'),
    handRecords: await count('manual_timeline_records'),
    medicalRecords: await count('medical_records'),
    medicalDocuments: await count('medical_documents'),
  }).toEqual({ medications: 9, handRecords: 40, medicalRecords: 30, medicalDocuments: 20 })
  expect(await count('lab_reports')).toBeGreaterThan(300)
  expect(await count('daily_checkins')).toBeGreaterThan(3300)
  // Saving papers may leave jobs for the service; the seeding deletes those of its own papers as
  // its last step.
  expect(await count('local_material_jobs')).toBe(0)

  const pictures = await db.all<{ uri: string }>(`
    SELECT image_uri AS uri FROM lab_reports UNION ALL SELECT image_uri FROM medical_records
    UNION ALL SELECT image_uri FROM medical_documents
    UNION ALL SELECT image_uri FROM manual_timeline_attachments
    UNION ALL SELECT image_uri FROM local_image_archives UNION ALL SELECT uri FROM photos`)
  // Papers may lack a picture: only every 14th report, third record and second document gets one.
  // With more than 300 reports that is at least 22 + 10 + 10 = 42 pictures, before those added by
  // hand.
  const named = pictures.filter(({ uri }) => uri)
  expect(named.length).toBeGreaterThan(40)
  for (const { uri } of named) expect(await files.info(uri)).toMatchObject({ kind: 'file' })
})

test('what a hospital flags lies outside the range, also after a change of units', async () => {
  const results = await db.all<{
    name: string
    flag: string | null
    value: number
    low: number | null
    high: number | null
  }>(`
    SELECT indicator_name_zh || ' ' || raw_value AS name, raw_flag AS flag, normalized_value AS value,
      normalized_ref_low AS low, normalized_ref_high AS high
    FROM observations
    WHERE normalized_value IS NOT NULL
      AND coalesce(normalized_ref_low, normalized_ref_high) IS NOT NULL`)
  const wrong = results.filter(({ flag, value, low, high }) => {
    const status = resolveLabPointStatus({ value, referenceLow: low, referenceHigh: high })
    // Works in both directions: H must lie above and L below the range, and a result with no flag
    // must lie within it.
    return status !== ({ H: 'high', L: 'low' }[flag ?? ''] ?? 'normal')
  })
  // Without this, a query that found nothing would pass the next check.
  expect(results.length).toBeGreaterThan(2500)
  expect(wrong).toEqual([])
})

test('results of all hospitals meet on one line, and fall and rise with the illness', async () => {
  const { data: trends } = await trendsApi.listUniversal()
  const c3 = trends.find(({ projectKey }) => projectKey === 'c3')!
  const { data: trend } = await trendsApi.getUniversalTrend(c3.canonicalName)
  // A single series in g/L shows that no hospital's results stand apart in a unit of their own.
  expect(trend.series.map(({ standardUnitRaw }) => standardUnitRaw)).toEqual(['g/L'])

  const values = trend.points.map(({ normalizedValue }) => normalizedValue!)
  expect(values.length).toBeGreaterThan(60)
  expect(Math.min(...values)).toBeGreaterThan(0.3)
  expect(Math.max(...values)).toBeLessThan(1.3)
  expect(values[0]).toBeLessThan(0.7)
  expect(values.at(-1)).toBeGreaterThan(0.85)
})

test('a test outside the catalogue stays on one trend through the years', async () => {
  const { data: trends } = await trendsApi.listUniversal()
  const cholesterol = trends.filter(({ displayName }) => displayName === '总胆固醇')
  expect(cholesterol).toHaveLength(1)
  expect(cholesterol[0]!.count).toBeGreaterThan(60)
})

test('the same day tells the same life', () => {
  const tell = () => {
    // A leap day is the hard case, as the year ten years earlier has no 29 February.
    const life = tellLifeCourse('2024-02-29')
    return [makeLabReports(life), checkInRows(life), makeMedicalRecords(life)]
  }
  expect(tell()).toEqual(tell())
})

test.each(['2025-01-01', '2026-08-16', '2027-11-30'])('on %s the life is whole too', (today) => {
  const life = tellLifeCourse(today)
  expect(makeLabReports(life).length).toBeGreaterThan(300)
  // Counted through a set of ids, so two records that share an id would fail here.
  expect(new Set(makeMedicalRecords(life).map(({ id }) => id)).size).toBe(30)
  expect(handRecordRows(life, '').records).toHaveLength(40)
})

test('it fills no record that has reports', async () => {
  await expect(seedTenYears()).rejects.toThrow('RECORD_NOT_EMPTY')
})

test(
  'it ends when the account changes, and leaves the next one’s record alone',
  async () => {
    db = await openNewRecord()
    // The catch is attached at once, so that a rejection during the polling below is not left
    // unhandled; the promise then yields the message.
    const ending = seedTenYears().catch((error: Error) => error.message)
    // Check-ins are visible once her own notes are written, so the account changes while pictures
    // or papers are still to come.
    await expect.poll(() => count('daily_checkins'), { timeout: LIMIT_MS }).toBeGreaterThan(0)
    db = await openNewRecord()
    expect(await ending).toBe('LOCAL_DB_ACCOUNT_CHANGED')
    expect(await count('lab_reports')).toBe(0)
    expect(await count('local_materials')).toBe(0)
  },
  LIMIT_MS,
)
