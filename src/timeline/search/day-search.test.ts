import { expect, test } from 'vitest'
import type { CustomBodySignal } from '@/body-signals/custom-signal-store'
import { PRESET_BODY_SIGNALS } from '@/body-signals/preset-signals'
import type { BodySignalEntry } from '@/body-signals/signal-entries'
import type { BodySignalPreference } from '@/body-signals/signal-preferences'
import type { CheckInMedication } from '@/check-in/check-in'
import type { ManualTimelineRecord } from '@/reports/by-hand/manual-record'
import { presetSignalRows } from '@/timeline/day-card/signal-values'
import { dayHitTags, entryHaystack, type SignalContext } from '@/timeline/search/day-search'
import { buildTimelineSearchSuggestions } from '@/timeline/search/suggestions'
import type { TimelineDaily, TimelineEntry } from '@/timeline/timeline-entry'
import type { TimelineVisit } from '@/timeline/timeline-visit'

const date = '2024-03-05'
const entry = (signalId: string, value: BodySignalEntry['value'], note: string | null = null) =>
  ({ date, signalId, value, note }) as BodySignalEntry
const stiffness = {
  id: 'own-1',
  name: '晨僵',
  options: [{ value: 'level_1', label: '没出现' }],
} as CustomBodySignal
const preferencesWith = (weightUnit: 'kg' | 'jin' | 'lb') =>
  PRESET_BODY_SIGNALS.map(
    (signal) => ({ signal, config: { weightUnit } }) as unknown as BodySignalPreference,
  )
const signals: SignalContext = {
  customSignals: [stiffness],
  presetEntries: [
    entry('dryness', { kind: 'multi', values: ['eyes', 'nose'] }),
    { ...entry('raynaud', { kind: 'scale', value: 'level_2' }), date: '2024-03-06' },
  ],
  presetPreferences: preferencesWith('kg'),
}

const daily: TimelineDaily = {
  id: 'check-in',
  symptoms: {
    rash: false,
    jointDiscomfort: 'none',
    custom: { 'own-1': 'level_3' },
    customSignalSnapshots: { 'own-1': { value: 'level_3', label: '整个上午', heatLevel: 3 } },
  },
  medications: [{ name: '羟氯喹', doseNotes: { 0: '左臂' } } as unknown as CheckInMedication],
  note: '量了 ANA',
  photos: [],
}
const visit = {
  hospitalName: '青榆医院',
  reports: [{ reportType: 'blood_test' }],
  medicalRecords: [],
  medicalDocuments: [{ titleRaw: null, rawText: '双肺纹理清晰' }],
  localImageArchives: [{ doctorName: '林医生' }],
} as unknown as TimelineVisit
const plan = {
  type: 'medication_plan',
  medications: [{ name: '泼尼松', strength: '5mg', directions: '早餐后两片' }],
} as unknown as ManualTimelineRecord

test.each([
  '2024-03',
  '3月5日',
  '关节不适 没有',
  '红疹 无',
  'ana',
  '左臂',
  '晨僵 整个上午',
  '干燥症状 眼干 · 鼻干',
  '血常规',
  '原图存档 未识别',
  '医疗资料',
  '双肺',
  '用药方案',
  '早餐后',
])('a day is found by "%s"', (query) => {
  const day: TimelineEntry = { date, daily, visits: [visit], manualRecords: [plan] }
  expect(entryHaystack(day, '2024-03-06', signals)).toContain(query)
})

test('a day is not found by what it does not tell', () => {
  const text = entryHaystack({ date, daily }, date, signals)
  expect(text).toContain('今天')
  for (const absent of ['发热', '雷诺', 'null', 'undefined']) expect(text).not.toContain(absent)
})

test.each([
  ['红疹', ['红疹 · 无']],
  ['ANA', ['量了 ANA']],
  ['口腔溃疡', []],
  ['无', ['红疹 · 无']],
  ['干', ['干燥症状 · 眼干 · 鼻干']],
  ['上午', ['晨僵 · 整个上午']],
])('"%s" was found in %j', (query, tags) => {
  expect(dayHitTags(date, daily, query, signals)).toEqual(tags)
})

test.each<[BodySignalEntry, 'kg' | 'jin' | 'lb', string]>([
  [entry('weight', { kind: 'numeric', values: { weight: 65.5 } }), 'kg', '65.5 kg'],
  [entry('weight', { kind: 'numeric', values: { weight: 65.5 } }), 'jin', '131 斤'],
  [entry('weight', { kind: 'numeric', values: { weight: 65.5 } }), 'lb', '144.4 lb'],
  [entry('dryness', { kind: 'multi', values: [] }), 'kg', '无'],
  [entry('purpura', { kind: 'scale', value: 'level_2' }, '小腿'), 'kg', '少量 · 小腿'],
  [
    entry('blood_pressure', { kind: 'numeric', values: { systolic: 120, diastolic: 80 } }),
    'kg',
    '收缩压 120 mmHg · 舒张压 80 mmHg',
  ],
])('an entry %j in %s reads %s', (recorded, unit, text) => {
  expect(presetSignalRows([recorded], preferencesWith(unit))[0]![1]).toBe(text)
})

test('suggestions name something of each kind first', () => {
  const named = (...names: string[]) => names.map((name) => ({ name }))
  const sources = {
    customSignals: named('乏力', '口干', '晨僵'),
    medications: [
      { name: '泼尼松', isActive: false },
      { name: '羟氯喹', isActive: true },
    ],
    entries: [{ date, visits: [visit] }],
  }
  expect(buildTimelineSearchSuggestions(sources)).toEqual(['乏力', '口干', '羟氯喹', '青榆医院'])
  expect(buildTimelineSearchSuggestions({ ...sources, customSignals: [] })).toEqual([
    '羟氯喹',
    '青榆医院',
  ])
  expect(
    buildTimelineSearchSuggestions({ customSignals: [], medications: [], entries: [] }),
  ).toEqual(['关节', '羟氯喹', '发热'])
})
