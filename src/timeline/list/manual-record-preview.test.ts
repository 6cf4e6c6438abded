import { expect, test } from 'vitest'
import type { ManualTimelineRecord } from '@/reports/by-hand/manual-record'
import { getManualTimelineRecordPreview } from '@/timeline/list/manual-record-preview'

const record = {
  title: '复诊',
  hospitalName: '青榆医院',
  departmentName: '风湿免疫科',
  doctorName: null,
  examinationNotes: '血压正常',
  notes: '带上旧报告',
  medications: [{ name: '羟氯喹' }],
  attachments: [{ id: 'a' }, { id: 'b' }, { id: 'c' }, { id: 'd' }],
} as unknown as ManualTimelineRecord

const NOTHING_OF_A_VISIT = { title: null, hospital: null, visitPeople: '', examinationNotes: null }

test.each([
  ['visit_record', { title: '复诊', visitPeople: '风湿免疫科', medications: [] }],
  ['medication_plan', { ...NOTHING_OF_A_VISIT, medications: [{ name: '羟氯喹' }] }],
  ['symptom_record', { ...NOTHING_OF_A_VISIT, medications: [], notes: '带上旧报告' }],
] as const)('the card of a %s shows its own parts, and three pictures', (type, shown) => {
  const preview = getManualTimelineRecordPreview({ ...record, type }, '  ')
  expect(preview).toMatchObject({ ...shown, searching: false })
  expect(preview.attachments).toHaveLength(3)
})

test('a title that says no more than the kind of record is left out', () => {
  const visit = { ...record, type: 'visit_record', title: '就诊记录' } as const
  expect(getManualTimelineRecordPreview(visit).title).toBeNull()
})
