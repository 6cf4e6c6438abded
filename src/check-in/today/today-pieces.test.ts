import { expect, test } from 'vitest'
import {
  filterCustomSymptoms,
  preserveMatchingCustomSignalSnapshots,
} from '@/check-in/today/custom-signal-values'
import { listDayDoses } from '@/check-in/today/day-doses'
import { formatTodayHeaderDate, timeGreeting } from '@/check-in/today/header-texts'
import { isAllTaken, takenKey, type TodayForm } from '@/check-in/today/today-form'
import { planMedication } from '@/medications/plan.fixture'

test('Keeps the values of known signals, and the meaning of a level that stays chosen', () => {
  const values = { a: 'level_2', b: 'level_3' }
  expect(filterCustomSymptoms([{ id: 'b' }], values)).toEqual({ b: 'level_3' })
  expect(filterCustomSymptoms([], values)).toBeUndefined()
  const snapshot = { value: 'level_2', label: '偶尔', heatLevel: 2 }
  const snapshots = { a: snapshot, b: snapshot, c: snapshot }
  expect(preserveMatchingCustomSignalSnapshots(snapshots, values)).toEqual({ a: snapshot })
  expect(preserveMatchingCustomSignalSnapshots(snapshots, undefined)).toBeUndefined()
})

test('Writes the day and greets by the hour', () => {
  expect(formatTodayHeaderDate(new Date(2022, 11, 31))).toBe('12月31日周六')
  expect(formatTodayHeaderDate(new Date(2023, 0, 1))).toBe('1月1日周日')
  expect([5, 6, 11, 13, 14, 18].map(timeGreeting)).toEqual([
    '夜深了',
    '早上好',
    '上午好',
    '上午好',
    '下午好',
    '晚上好',
  ])
})

test('The day is done with its own doses, though other weekdays have more', () => {
  const noEvening = [1, 0]
  const plan = planMedication({ dayDoses: [noEvening, [1, 1], noEvening, [1, 1], [], [], []] })
  const form: TodayForm = { temperature: '', note: '' }
  form[takenKey(plan.id, '08:00')] = true
  const isDone = (date: string) => {
    const doses = listDayDoses(plan, date).filter(({ amount }) => amount > 0)
    return isAllTaken(form, [{ medication: plan, doses }])
  }
  expect(isDone('2026-03-09')).toBe(true)
  expect(isDone('2026-03-10')).toBe(false)
  expect(isAllTaken(form, [])).toBe(false)
})
