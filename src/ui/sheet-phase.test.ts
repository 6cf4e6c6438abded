import { expect, test } from 'vitest'
import { nextSheetPhase, type SheetEvent, type SheetPhase } from '@/ui/sheet-phase'

test.each<[string, SheetPhase]>([
  ['show', 'shown'],
  ['show hide', 'closing'],
  ['show hide closed', 'dismissed'],
  ['show hide closed told', 'gone'],
  ['show hide show', 'shown'],
  // The end of a closing that was given up comes late.
  ['show hide show closed', 'shown'],
  // Shown again before its owner has heard of the dismissal.
  ['show hide closed show', 'dismissed'],
  ['show hide closed show told show', 'shown'],
  ['hide closed', 'gone'],
])('%s: %s', (events, phase) => {
  expect((events.split(' ') as SheetEvent[]).reduce(nextSheetPhase, 'gone')).toBe(phase)
})
