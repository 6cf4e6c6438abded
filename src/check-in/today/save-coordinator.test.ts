import { expect, test } from 'vitest'
import { TodaySaveCoordinator } from '@/check-in/today/save-coordinator'

test('Knows of edits made during a save', () => {
  const coordinator = new TodaySaveCoordinator()
  expect(coordinator.hasUnsaved()).toBe(false)
  coordinator.changed()
  coordinator.changed()
  const covered = coordinator.capture()
  coordinator.changed()
  coordinator.saved(covered)
  expect(coordinator.hasUnsaved()).toBe(true)
  coordinator.saved(coordinator.capture())
  expect(coordinator.hasUnsaved()).toBe(false)
})

test('Runs one task after the other, also after a failed one', async () => {
  const coordinator = new TodaySaveCoordinator()
  const steps: string[] = []
  const task = (name: string, error?: Error) => async () => {
    steps.push(`${name} begins`)
    await Promise.resolve()
    steps.push(`${name} ends`)
    if (error) throw error
    return name
  }
  const first = coordinator.enqueue(task('first', new Error('disk full')))
  const second = coordinator.enqueue(task('second'))
  await expect(first).rejects.toThrow('disk full')
  await expect(second).resolves.toBe('second')
  expect(steps).toEqual(['first begins', 'first ends', 'second begins', 'second ends'])
})
