import { beforeEach, expect, test } from 'vitest'
import { stopClock } from '@/platform/clock.node'
import type { Database } from '@/platform/database.types'
import { emptyFiles, files } from '@/platform/files.node'
import type { ManualTimelineRecordInput } from '@/reports/by-hand/manual-record-input'
import {
  createManualTimelineRecord,
  deleteManualTimelineRecord,
  getManualTimelineRecord,
  listManualTimelineRecords,
  updateManualTimelineRecord,
} from '@/reports/by-hand/manual-record-store'
import { beginBefore } from '@/store/busy-queue.fixture'
import { getCurrentUserId } from '@/store/local-db'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const picked = (name: string) => `${files.cacheDirectory}${name}`
const plan = {
  type: 'medication_plan',
  date: '2026-03-01',
  medications: [{ name: '羟氯喹', strength: '0.2 g', directions: '每日两次' }],
}
const visit = { type: 'visit_record', date: '2026-03-01', title: '复诊' }
const symptoms = { type: 'symptom_record', date: '2026-03-01' }

let db: Database

beforeEach(async () => {
  stopClock('2026-03-05T12:00:00Z')
  emptyFiles()
  db = await openNewRecord()
  for (const name of ['a.PNG', 'b.gif', 'c']) await files.writeText(picked(name), name)
})

/** What the pictures under the app's own directory hold. */
async function readCopies(recordId: string) {
  const directory = `${files.documentDirectory}manual-timeline-records/${getCurrentUserId()}/${recordId}/`
  const names = await files.list(directory)
  return (await Promise.all(names.map((name) => files.readText(directory + name)))).sort()
}

const countRows = async () => {
  const tables = ['records', 'medications', 'attachments']
  const counts = tables.map((table) => `(SELECT count(*) FROM manual_timeline_${table})`)
  const row = await db.first<{ count: number }>(`SELECT ${counts.join(' + ')} AS count`)
  return row!.count
}

test('a record is kept with its pictures in their order, changed as a whole and deleted with all', async () => {
  const created = await createManualTimelineRecord({
    ...symptoms,
    notes: ' 低热\n 两天 ',
    title: ' ',
    attachmentOrder: [{ sourceUri: `${picked('a.PNG')}` }, { sourceUri: picked('b.gif') }],
  })
  const [first, second] = created.attachments
  expect(created).toMatchObject({ ...symptoms, notes: '低热 两天', title: null, medications: [] })
  expect([first!.imageUri, second!.imageUri]).toEqual([
    expect.stringMatching(/\.png$/),
    expect.stringMatching(/\.jpg$/),
  ])
  expect(await listManualTimelineRecords()).toEqual([created])

  stopClock('2026-03-06T12:00:00Z')
  const changed = await updateManualTimelineRecord(created.id, {
    ...visit,
    attachmentOrder: [{ sourceUri: picked('c') }, { attachmentId: first!.id }],
  })
  expect(changed).toMatchObject({ ...visit, notes: null, createdAt: created.createdAt })
  const updatedAt = '2026-03-06T12:00:00.000Z'
  expect(changed.attachments).toMatchObject([
    { position: 0, updatedAt },
    { ...first, position: 1, updatedAt },
  ])
  expect(await readCopies(created.id)).toEqual(['a.PNG', 'c'])

  await deleteManualTimelineRecord(created.id)
  expect([await countRows(), await readCopies(created.id)]).toEqual([0, []])
  expect(await files.readText(picked('c'))).toBe('c')
})

test.each<[string, Partial<ManualTimelineRecordInput>]>([
  ['TYPE_INVALID', { type: 'diary', date: '' }],
  ['MEDICATION_NAME_REQUIRED', { ...plan, date: '', medications: [{ name: ' ' }] }],
  ['MEDICATION_DIRECTIONS_REQUIRED', { ...visit, medications: [{ name: '泼尼松' }] }],
  ['DATE_INVALID', { ...visit, date: '2023-02-29', title: '' }],
  ['DATE_INVALID', { ...visit, date: '2026-3-1' }],
  ['DATE_IN_FUTURE', { ...visit, date: '2026-03-06' }],
  ['ATTACHMENT_INVALID', { ...symptoms, attachmentOrder: [{}] }],
  ['ATTACHMENT_INVALID', { ...visit, attachmentOrder: [{ attachmentId: 'a', sourceUri: 'a' }] }],
  ['ATTACHMENT_DUPLICATE', { ...visit, attachmentOrder: [{ sourceUri: 'a' }, { sourceUri: 'a' }] }],
  ['MEDICATION_REQUIRED', { ...plan, medications: [] }],
  [
    'MEDICATION_DUPLICATE',
    {
      ...plan,
      medications: [
        { name: 'Vitamin  D', directions: '1' },
        { name: 'vitamin d ', directions: '2' },
      ],
    },
  ],
  ['VISIT_TITLE_REQUIRED', { ...visit, title: ' ' }],
  ['SYMPTOM_CONTENT_REQUIRED', { ...symptoms, notes: ' ' }],
  ['ATTACHMENT_NOT_FOUND', { ...visit, attachmentOrder: [{ attachmentId: 'a' }] }],
  [
    'ATTACHMENT_UNREADABLE',
    { ...visit, attachmentOrder: [{ sourceUri: picked('a.PNG') }, { sourceUri: picked('gone') }] },
  ],
])('%s: nothing is kept of %o', async (code, input) => {
  const creating = createManualTimelineRecord({ ...symptoms, ...input })
  await expect(creating).rejects.toThrow(`MANUAL_TIMELINE_${code}`)
  expect(await countRows()).toBe(0)
  const directory = `${files.documentDirectory}manual-timeline-records/${getCurrentUserId()}/`
  const kept = (await files.list(directory)).map(readCopies)
  expect((await Promise.all(kept)).flat()).toEqual([])
})

test('a day has one plan', async () => {
  await createManualTimelineRecord(plan)
  const other = await createManualTimelineRecord({ ...plan, date: '2026-03-02' })
  const isTaken = 'MANUAL_TIMELINE_MEDICATION_PLAN_DATE_DUPLICATE'
  await expect(createManualTimelineRecord(plan)).rejects.toThrow(isTaken)
  await expect(updateManualTimelineRecord(other.id, plan)).rejects.toThrow(isTaken)
  const [line] = other.medications
  const input = {
    ...plan,
    date: other.date,
    medications: [{ ...plan.medications[0]!, id: line!.id }],
  }
  expect((await updateManualTimelineRecord(other.id, input)).medications[0]!.id).toBe(line!.id)
})

test('a record that another phone deletes during its save stays deleted, without a trace', async () => {
  const { id } = await createManualTimelineRecord(visit)
  const copy = files.copy
  files.copy = async (from, to) => {
    await copy(from, to)
    await db.exec('DELETE FROM manual_timeline_records')
  }
  const input = { ...visit, attachmentOrder: [{ sourceUri: picked('a.PNG') }] }
  const saving = updateManualTimelineRecord(id, input).finally(() => (files.copy = copy))
  await expect(saving).rejects.toThrow('MANUAL_TIMELINE_RECORD_NOT_FOUND')
  expect([await countRows(), await readCopies(id)]).toEqual([0, []])
  await expect(deleteManualTimelineRecord(id)).rejects.toThrow('MANUAL_TIMELINE_RECORD_NOT_FOUND')
})

test('an edit is made of the record as it stands in its turn', async () => {
  const { id } = await createManualTimelineRecord(visit)
  const changed = await beginBefore(
    () => db.exec("UPDATE manual_timeline_records SET notes = '饭后'"),
    () => updateManualTimelineRecord(id, ({ notes }) => ({ ...visit, title: '初诊', notes })),
  )
  expect(changed).toMatchObject({ title: '初诊', notes: '饭后' })
})

test('a save goes into no other account', async () => {
  const saving = createManualTimelineRecord(plan)
  db = await openNewRecord()
  await expect(saving).rejects.toThrow('LOCAL_DB_ACCOUNT_CHANGED')
  expect(await countRows()).toBe(0)
})

test('a record of an unknown kind hides no other, and no save writes over it', async () => {
  const { id } = await createManualTimelineRecord(visit)
  const kept = await createManualTimelineRecord(visit)
  await db.run("UPDATE manual_timeline_records SET record_type = 'later' WHERE id = ?", [id])
  expect(await listManualTimelineRecords()).toEqual([kept])
  await expect(getManualTimelineRecord(id)).rejects.toThrow('MANUAL_TIMELINE_TYPE_INVALID')
  const saving = updateManualTimelineRecord(id, visit)
  await expect(saving).rejects.toThrow('MANUAL_TIMELINE_TYPE_INVALID')
})
