import { expect, test } from 'vitest'
import { type NewMetricForm, readNewMetric } from '@/metrics/new-metric/new-metric-form'

const weight: NewMetricForm = {
  name: '体重',
  kind: 'numeric',
  unit: 'kg',
  low: '',
  high: '',
  result: '',
  day: '2026-03-07',
}
const read = (change: Partial<NewMetricForm>) => readNewMetric({ ...weight, ...change })

test.each<[Partial<NewMetricForm>, object]>([
  [{}, { displayName: '体重', standardUnitRaw: 'kg', referenceLow: null }],
  [{ low: '45,5' }, { referenceLow: 45.5, referenceHigh: null }],
  [
    { low: '５', high: '5' },
    { referenceLow: 5, referenceHigh: 5 },
  ],
  [{ result: '52。5' }, { initialEntry: { resultRaw: '52。5', normalizedValue: 52.5 } }],
  [{ result: '1,025' }, { initialEntry: { normalizedValue: 1025, observedDate: '2026-03-07' } }],
  // Only numbers have a unit and a range, and these are then neither checked nor kept.
  [
    { kind: 'text', low: '9', high: '3', result: '还好' },
    {
      standardUnitRaw: null,
      referenceLow: null,
      initialEntry: { resultRaw: '还好', normalizedValue: null },
    },
  ],
])('%o can be stored', (change, stored) => {
  expect(read(change)).toMatchObject(stored)
})

test.each([{ name: ' ' }, { low: '5', high: '3' }, { low: '1,5,5' }, { result: '约52' }])(
  '%o can not',
  (change) => {
    expect(read(change)).toBeNull()
  },
)

test('without a first result nothing is recorded', () => {
  expect(read({ result: ' ' })).not.toHaveProperty('initialEntry')
})
