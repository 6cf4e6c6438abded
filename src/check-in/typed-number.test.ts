import { expect, test } from 'vitest'
import { type NumberLimits, readTypedNumber, TEMPERATURE_LIMITS } from '@/check-in/typed-number'

test.each<[string, NumberLimits, number | undefined]>([
  ['38,5', TEMPERATURE_LIMITS, 38.5],
  [' 37. ', TEMPERATURE_LIMITS, 37],
  ['29.9', TEMPERATURE_LIMITS, NaN],
  ['45', TEMPERATURE_LIMITS, 45],
  ['45.1', TEMPERATURE_LIMITS, NaN],
  ['  ', TEMPERATURE_LIMITS, undefined],
  ['3.8.5', TEMPERATURE_LIMITS, NaN],
  ['1,200.5', {}, NaN],
  ['0x20', {}, NaN],
  ['120.5', { integer: true }, NaN],
  ['-1', {}, NaN],
])('Reads "%s" within %j as %s', (text, limits, number) => {
  expect(readTypedNumber(text, limits)).toBe(number)
})
