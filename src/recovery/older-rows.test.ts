import { expect, test } from 'vitest'
import { type DailyTable, legacyDailyCopyNotes } from '@/recovery/daily-copy-notes'
import { materialOfQueuedSave } from '@/recovery/queued-save-material'

test.each<[string, DailyTable, Record<string, string | null>, string]>([
  [
    'a day with symptoms only',
    'daily_checkins',
    { note: null, symptoms: '{"mood":"calm","fever":"low_fever"}', medications: '[]' },
    '身体记录\n心情：平静\n发热：低热',
  ],
  [
    'a day with everything',
    'daily_checkins',
    {
      note: '下午好些',
      symptoms: '{"rash":true,"custom":"calm","temperatureCelsius":37.5,"mood":"constructor"}',
      medications: '[{"name":"羟氯喹","takenMap":{"08:00":false}},null]',
    },
    [
      '下午好些',
      '身体记录\n皮疹：是\n自定义记录：calm\n体温（°C）：37.5\n心情：constructor',
      '服药记录\n1. 名称：羟氯喹\n已记录时段：08:00：否\n2. 未记录',
    ].join('\n\n'),
  ],
  ['an empty day', 'daily_checkins', { note: null, symptoms: '{}', medications: '[]' }, '日常记录'],
  ['a signal', 'body_signal_entries', { note: null, value_json: '{"value":2}' }, '身体记录\n值：2'],
])('the notes made from %s', (_, table, row, notes) => {
  expect(legacyDailyCopyNotes(table, row)).toBe(notes)
})

test.each(['{', '['.repeat(14) + ']'.repeat(14)])('a day that holds %s has no notes', (json) => {
  const row = { note: null, value_json: json }
  expect(() => legacyDailyCopyNotes('body_signal_entries', row)).toThrow('LEGACY_INVALID_JSON')
})

const line = { id: 'l1', rawName: '白细胞' }
const queued = (request: unknown) => ({
  report_id: 'r1',
  client_save_id: 'c1',
  request_json: typeof request === 'string' ? request : JSON.stringify(request),
  state: 'pending_server',
  created_at: '2024-05-02T08:00:00.000Z',
  updated_at: '2024-05-02T09:00:00.000Z',
})

test('a waiting save becomes the report that the person had reviewed', () => {
  const report = {
    hospitalName: '青榆医院',
    doctorName: 7,
    collectedAt: '',
    reportDate: '2024-05-01',
  }
  const { report: header, items } = materialOfQueuedSave(queued({ report, reviewItems: [line] }))
  expect(items).toEqual([line])
  expect(header).toMatchObject({
    id: 'r1',
    status: 'verified',
    hospitalName: '青榆医院',
    doctorName: null,
    collectedAt: '2024-05-01',
    createdAt: '2024-05-02T08:00:00.000Z',
    _count: { items: 1 },
  })
})

test.each([
  ['{', 'LEGACY_INVALID_JSON'],
  ['null', 'LEGACY_DRAFT_INCOMPLETE'],
  [{ report: [], reviewItems: [line] }, 'LEGACY_DRAFT_INCOMPLETE'],
  [{ report: {}, reviewItems: [] }, 'LEGACY_DRAFT_INCOMPLETE'],
  [{ report: {}, reviewItems: [line, line] }, 'LEGACY_DRAFT_INCOMPLETE'],
  [{ report: {}, reviewItems: [{ id: 'l1' }] }, 'LEGACY_DRAFT_INCOMPLETE'],
  [{ reportId: 'r2', report: {}, reviewItems: [line] }, 'LEGACY_DRAFT_INCOMPLETE'],
])('a waiting save of %j is not taken up', (request, code) => {
  expect(() => materialOfQueuedSave(queued(request))).toThrow(code)
})
