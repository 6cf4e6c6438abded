import { beforeEach, expect, test } from 'vitest'
import type { Database } from '@/platform/database.types'
import { type PrivateObservation, upsertPrivateObservation } from '@/reports/observation-rows'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

let db: Database

beforeEach(async () => {
  db = await openNewRecord()
})

const observation: PrivateObservation = {
  id: 'first',
  reportItemId: 'line',
  observedAt: '2026-01-05',
  rawName: '尿蛋白定量',
  rawValue: '约2',
  rawUnit: 'g/L',
  flagRaw: null,
  referenceRangeRaw: '1-3',
  normalizedValue: 2000,
  normalizedUnit: 'mg/L',
  ordinalValue: null,
  categoryValue: null,
  specimenHint: null,
  sectionNameRaw: null,
  methodRaw: null,
  matchSource: null,
  normalizationReason: null,
  confidence: null,
  hospitalName: null,
  reportType: null,
  createdAt: '2026-01-05',
  updatedAt: '2026-01-05',
}

test('a line has one private result, which keeps its id and the time of its making', async () => {
  await upsertPrivateObservation(db, observation, 'concept', 'report')
  const again = { ...observation, id: 'second', rawValue: '3', createdAt: '2026-02-05' }
  await upsertPrivateObservation(db, again, 'other', 'report', { numericValue: null })
  expect(await db.all('SELECT * FROM user_lab_concept_observations')).toMatchObject([
    {
      id: 'first',
      created_at: '2026-01-05',
      concept_id: 'other',
      raw_value: '3',
      numeric_value: null,
    },
  ])
})

test.each([
  ['is read from the report', {}, { low: 1000, high: 3000 }],
  ['is taken as it comes', { normalizedReferenceHigh: 5 }, { low: null, high: 5 }],
  ['is known to be missing', { normalizedReferenceLow: null }, { low: null, high: null }],
])('a range that %s', async (_, carried, range) => {
  await upsertPrivateObservation(db, { ...observation, ...carried }, 'concept', 'report')
  const stored = await db.first(`
    SELECT normalized_ref_low AS low, normalized_ref_high AS high, numeric_value AS number
    FROM user_lab_concept_observations`)
  expect(stored).toEqual({ ...range, number: 2 })
})
