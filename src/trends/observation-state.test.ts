import { expect, test } from 'vitest'
import { getIndicatorEducation } from '@/education/indicator-education'
import { leadBlock } from '@/education/lead-block'
import { computeObservationState } from '@/trends/observation-state'

const RANGE = { normalizedReferenceLow: 1, normalizedReferenceHigh: 2 }
const results = (...values: (number | null)[]) =>
  values.map((normalizedValue) => ({ normalizedValue, ...RANGE }))
const withoutRange = {
  normalizedValue: 5,
  normalizedReferenceLow: null,
  normalizedReferenceHigh: 2,
}

test.each([
  ['no result', [], { count: 0 }, 'first'],
  ['one beside its range', results(3), [true, 1], 'first'],
  ['two above', results(1.5, 3, 3), [true, 2], 'influences'],
  ['back within', results(3, 1.5), [false, 1], 'first'],
  ['steady within', results(0, 1, 2), [false, 2], 'together'],
  ['a latest one without range', [...results(1.5, 1.5), withoutRange], [false, undefined], 'first'],
])('%s', (_, observations, expected, lead) => {
  const state = computeObservationState(observations)
  expect(state).toEqual(
    Array.isArray(expected)
      ? {
          count: observations.length,
          outsideReportRange: expected[0],
          sameDirectionStreak: expected[1],
        }
      : expected,
  )
  expect(leadBlock(getIndicatorEducation('c3')!, state)).toBe(lead)
})
