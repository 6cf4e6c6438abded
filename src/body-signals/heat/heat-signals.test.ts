import { expect, test } from 'vitest'
import type { CustomBodySignal } from '@/body-signals/custom-signal-store'
import { lastLogText } from '@/body-signals/heat/body-signal-card'
import { continuousGridDates } from '@/body-signals/heat/continuous-heat-grid'
import {
  buildVisibleBodySignals,
  heatColorForDate,
  signalLevel,
  signalStats,
} from '@/body-signals/heat/heat-signals'
import { PRESET_BODY_SIGNALS } from '@/body-signals/preset-signals'
import type { BodySignalEntry } from '@/body-signals/signal-entries'
import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import { addDays } from '@/store/calendar-days'

const TODAY = '2026-03-11'

const day = (date: string, symptoms: CheckInSymptoms) => ({ date, daily: { symptoms } })

function build(
  entries: ReturnType<typeof day>[],
  {
    active = PRESET_BODY_SIGNALS.filter((preset) => preset.enabledByDefault).map(({ id }) => id),
    own = [] as CustomBodySignal[],
    presetEntries = [] as BodySignalEntry[],
  } = {},
) {
  return buildVisibleBodySignals({
    entries,
    customSignals: own,
    presetEntries,
    presetPreferences: PRESET_BODY_SIGNALS.map((signal, sortOrder) => ({
      signal,
      isActive: active.includes(signal.id),
      config: { fieldKeys: [], noteEnabled: false },
      sortOrder,
    })),
  })
}

test('a card stands for each signal that is asked for or was ever recorded', () => {
  const builtin = ['fatigue', 'sleep', 'mood', 'joints', 'rash', 'fever', 'ulcer', 'urine']
  expect(build([]).map(({ id }) => id)).toEqual(builtin)

  const raynaud = { signalId: 'raynaud', date: TODAY, value: { kind: 'scale', value: 'level_4' } }
  const own = {
    id: 'own',
    name: '手麻',
    options: [],
    isActive: false,
  } as unknown as CustomBodySignal
  const shown = build([day(TODAY, { jointDiscomfort: 'obvious', rash: false })], {
    active: ['brain_fog', 'fever'],
    own: [own],
    presetEntries: [raynaud as BodySignalEntry],
  })
  expect(shown.map(({ id, lastLog }) => [id, lastLog?.label])).toEqual([
    ['raynaud', '持续发作'],
    ['brain_fog', undefined],
    ['joints', '明显'],
    ['rash', '无'],
    ['fever', undefined],
    ['own', undefined],
  ])
})

test('a day keeps what its level was called, and the legend has the earlier words, too', () => {
  const own = {
    id: 'own',
    name: '手麻',
    options: ['没有', '有点', '很麻'].map((label, i) => ({ value: `level_${i + 1}`, label })),
  } as CustomBodySignal
  const recorded = (value: string | boolean, label?: string) => ({
    custom: { own: value },
    ...(label && {
      customSignalSnapshots: { own: { value: String(value), label, heatLevel: 3 } },
    }),
  })
  const signal = build(
    [
      day('2026-03-10', recorded('level_2')),
      day('2026-03-09', recorded('level_2', '指尖')),
      day('2026-03-08', recorded(true)),
      day('2026-03-07', recorded('level_4')),
    ],
    { own: [own] },
  ).at(-1)!
  expect([...signal.levelsByDate]).toEqual([
    ['2026-03-10', 3],
    ['2026-03-09', 3],
  ])
  expect(signal.legendItems.map(({ level, label }) => `${level} ${label}`)).toEqual([
    '1 没有',
    '3 有点',
    '3 指尖',
    '4 很麻',
  ])
})

test('moods have colours of their own, and days to come count for nothing', () => {
  const tomorrow = addDays(TODAY, 1)
  const mood = build([day(tomorrow, { mood: 'edgy' }), day(TODAY, { mood: 'happy' })])[2]!
  expect(signalLevel(mood, tomorrow, TODAY)).toBe(0)
  expect(heatColorForDate(mood, TODAY, 1)).toBe('#A9D4BC')
  expect(lastLogText(mood.lastLog, TODAY)).toBe('2026年3月12日 · 烦躁')
  expect(signalStats(mood, continuousGridDates(TODAY), TODAY).recorded).toBe(1)
})

test('thirteen whole weeks end with the present one, and a gap ends a run of good days', () => {
  const dates = continuousGridDates(TODAY)
  expect([dates[0], dates.at(-1), dates.length]).toEqual(['2025-12-15', '2026-03-15', 91])
  expect(continuousGridDates('2026-03-15')).toEqual(dates)

  const good = [0, 1, 2, 3, 4, 5, 6, 8, 9, 10].map((ago) =>
    day(addDays(TODAY, -ago), { fever: 'normal' }),
  )
  const fever = build([...good, day(addDays(TODAY, -20), { fever: 'high_fever' })])[5]!
  expect(signalStats(fever, dates, TODAY)).toEqual({
    recorded: 11,
    maxNoSignalRun: 7,
    persistent: 1,
  })
})

test.each([
  [0, '今天 · 很好'],
  [1, '昨天 · 很好'],
  [30, '30 天前 · 很好'],
  [31, '2026年2月8日 · 很好'],
])('a record of %i days ago reads "%s"', (ago, text) => {
  expect(lastLogText({ date: addDays(TODAY, -ago), label: '很好' }, TODAY)).toBe(text)
})
