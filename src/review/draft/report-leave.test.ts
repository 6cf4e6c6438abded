import { expect, test, vi } from 'vitest'
import { type LeaveChoice, requestReportLeave } from '@/review/draft/report-leave'

function ask(choice: LeaveChoice, { dirty = true, busy = false, fails = false } = {}) {
  const steps = {
    choose: vi.fn(async () => choice),
    save: vi.fn(async () => !fails),
    discard: vi.fn(async () => !fails),
  }
  const outcome = requestReportLeave({ dirty, busy, current: () => true, ...steps })
  return outcome.then((mayLeave) => {
    const done = Object.entries(steps).filter(([, step]) => step.mock.calls.length > 0)
    return `${done.map(([name]) => name).join(' ')}: ${mayLeave ? 'leaves' : 'stays'}`.trim()
  })
}

test('a report is left only once its edits were saved or given up', async () => {
  expect(await ask('stay', { dirty: false })).toBe(': leaves')
  expect(await ask('stay', { busy: true })).toBe(': stays')
  expect(await ask('stay')).toBe('choose: stays')
  expect(await ask('save')).toBe('choose save: leaves')
  expect(await ask('save', { fails: true })).toBe('choose save: stays')
  expect(await ask('discard')).toBe('choose discard: leaves')
  expect(await ask('discard', { fails: true })).toBe('choose discard: stays')
})
