import { expect, test } from 'vitest'
import { formatBodyWeight, weightFromKg, weightToKg } from '@/body-signals/body-weight'

test.for([
  [150, 'lb', 68.0389],
  [100, 'jin', 50],
  [65.5, 'kg', 65.5],
] as const)('%d %s are kept as %d kg and read the same again', ([weight, unit, kilograms]) => {
  expect(weightToKg(weight, unit)).toBe(kilograms)
  expect(formatBodyWeight(weightFromKg(kilograms, unit))).toBe(String(weight))
})
