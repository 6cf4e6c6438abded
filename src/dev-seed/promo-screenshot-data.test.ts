import { afterEach, beforeEach, expect, test } from 'vitest'
import { seedPromoScreenshotData } from '@/dev-seed/promo-screenshot-data'
import { runClock, stopClock } from '@/platform/clock.node'
import type { Database } from '@/platform/database.types'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

let db: Database

beforeEach(async () => {
  db = await openNewRecord()
  stopClock('2026-03-10T08:00:00')
})
afterEach(runClock)

test('the record for pictures is written anew for the day of each run', async () => {
  await seedPromoScreenshotData()
  stopClock('2026-03-11T23:00:00')
  await seedPromoScreenshotData()

  const observations = await db.all<{ id: string; printed: string }>(
    `SELECT id, concat_ws(' ', raw_value, raw_flag, raw_reference_range, date(observed_at)) AS printed
      FROM observations ORDER BY rowid`,
  )
  expect(observations).toHaveLength(12)
  expect(observations.slice(-3)).toEqual([
    { id: 'promo-obs-c3-3', printed: '0.88 L 0.9-1.8 2026-03-09' },
    { id: 'promo-obs-anti_dsdna_quantitative-3', printed: '148 H 0-100 2026-03-09' },
    { id: 'promo-obs-wbc-3', printed: '4.6 4-10 2026-03-09' },
  ])
  expect(await db.all('SELECT id, report_date AS day FROM lab_reports ORDER BY id')).toEqual([
    { id: 'promo-report-blood', day: '2026-03-05' },
    { id: 'promo-report-immune', day: '2026-03-09' },
  ])
  expect(await db.all('SELECT date FROM daily_checkins')).toEqual([{ date: '2026-03-11' }])
})

test('a check-in of one’s own stays, with all else of the record beside it', async () => {
  await db.run("INSERT INTO daily_checkins (id, date) VALUES ('own', '2026-03-10')")
  await expect(seedPromoScreenshotData()).rejects.toThrow(/UNIQUE/)
  expect(await db.all('SELECT id FROM daily_checkins')).toEqual([{ id: 'own' }])
  expect(await db.all('SELECT id FROM medications')).toHaveLength(3)
})
