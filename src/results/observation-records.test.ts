import { afterAll, beforeAll, expect, test } from 'vitest'
import { databases } from '@/platform/database'
import type { Database } from '@/platform/database.types'
import {
  type LabReportRow,
  localToObsSummary,
  type ObservationRow,
  rowToLocal,
  rowToReport,
} from '@/results/observation-records'
import { LAB_SCHEMA } from '@/store/schema/lab-schema'

const NAME = 'observation-records-test.db'
let db: Database

beforeAll(async () => {
  await databases.delete(NAME)
  db = await databases.open(NAME)
  await db.exec(LAB_SCHEMA)
})

afterAll(() => db.close())

/** Reads back a row in which every column holds its own name. */
async function labelledRow<Row extends object>(table: string) {
  const columns = await db.all<{ name: string }>('SELECT name FROM pragma_table_info(?)', [table])
  const names = columns.map(({ name }) => name)
  const places = names.map(() => '?').join(', ')
  await db.run(`INSERT INTO ${table} (${names.join(', ')}) VALUES (${places})`, names)
  return (await db.first<Row>(`SELECT * FROM ${table}`))!
}

function columnsOf(record: object) {
  return Object.keys(record).map((field) =>
    field.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`),
  )
}

test('every field comes from its own column', async () => {
  const report = rowToReport(await labelledRow<LabReportRow>('lab_reports'))
  expect(Object.values(report)).toEqual(columnsOf(report))

  const row = await labelledRow<ObservationRow>('observations')
  const { valueKind, reportImageUri, ...observation } = rowToLocal(row)
  expect(Object.values(observation)).toEqual(columnsOf(observation))
  expect([valueKind, reportImageUri]).toEqual(['numeric', null])

  const joined = rowToLocal({ ...row, value_kind: 'ordinal', report_image_uri: 'file:///1.jpg' })
  expect(localToObsSummary(joined)).toMatchObject({
    rawName: 'indicator_name_zh',
    normalizedReferenceLow: 'normalized_ref_low',
    normalizedReferenceHigh: 'normalized_ref_high',
    valueKind: 'ordinal',
    reportImageUri: 'file:///1.jpg',
    chartable: true,
  })
})
