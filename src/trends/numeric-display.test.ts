import { expect, test } from 'vitest'
import { normalizeTrendNumericDisplay } from '@/trends/numeric-display'

const step = (fromUnit: string, toUnit: string, multiplier: number, offset = 0) => ({
  fromUnit,
  toUnit,
  multiplier,
  offset,
})
const MG_TO_G = step('mg', 'g', 0.001)
const G_TO_KG = step('g', 'kg', 0.001)

function display(
  value: number,
  unit: string,
  target: string | null,
  steps: ReturnType<typeof step>[] = [],
  [referenceLow, referenceHigh]: [number | null, number | null] = [0, 400],
) {
  const stored = { rawValue: null, fallbackNumericValue: null, rawUnit: null }
  const shown = normalizeTrendNumericDisplay(
    { ...stored, normalizedValue: value, normalizedUnit: unit, referenceLow, referenceHigh },
    target,
    steps,
  )
  const { normalizedValue, normalizedUnit, unitStatus } = shown
  return [normalizedValue, normalizedUnit, unitStatus, shown.referenceLow, shown.referenceHigh]
}

test.each<[what: string, shown: unknown[], expected: unknown[]]>([
  ['a step', display(500, 'mg', 'g', [MG_TO_G]), [0.5, 'g', 'comparable', 0, 0.4]],
  ['two steps', display(5e6, 'mg', 'kg', [MG_TO_G, G_TO_KG]), [5, 'kg', 'comparable', 0, 0.0004]],
  [
    'a step for another unit',
    display(2, 'g', 'kg', [MG_TO_G, G_TO_KG], [0, 1]),
    [0.002, 'kg', 'comparable', 0, 0.001],
  ],
  ['no step', display(500, 'mg', 'g'), [500, 'mg', 'separate', 0, 400]],
  [
    'a step that ends elsewhere',
    display(500, 'mg', 'kg', [MG_TO_G]),
    [500, 'mg', 'separate', 0, 400],
  ],
  [
    'the unit it is in, and a step away',
    display(500, 'mg', 'mg', [MG_TO_G]),
    [500, 'mg', 'comparable', 0, 400],
  ],
  [
    'a unit on the way',
    display(500, 'mg', 'g', [MG_TO_G, G_TO_KG]),
    [0.5, 'g', 'comparable', 0, 0.4],
  ],
  [
    'the same unit, written otherwise',
    display(5, 'µmol/L', 'umol/L'),
    [5, 'umol/L', 'comparable', 0, 400],
  ],
  [
    'an offset',
    display(0, '°C', '°F', [step('°C', '°F', 1.8, 32)], [null, 0]),
    [32, '°F', 'comparable', null, 32],
  ],
  [
    'a turned scale',
    display(1, 'a', 'b', [step('a', 'b', -1)], [0.5, 2]),
    [-1, 'b', 'comparable', -2, -0.5],
  ],
  [
    'a turned scale and one limit',
    display(1, 'a', 'b', [step('a', 'b', -1)], [null, 2]),
    [-1, 'b', 'comparable', -2, null],
  ],
  ['a placeholder', display(5, ' ？? ', 'g'), [5, ' ？? ', 'unconfirmed', null, null]],
  ['a word for no unit', display(5, 'N/A', 'g'), [5, 'N/A', 'unconfirmed', null, null]],
  ['no unit', display(5, ' ', null), [5, null, 'separate', 0, 400]],
  ['no target', display(500, 'mg', null, [MG_TO_G]), [500, 'mg', 'separate', 0, 400]],
])('%s', (_, shown, expected) => {
  expect(shown).toEqual(expected)
})

test('a limit is in the unit of the trend, and has no place on its line', () => {
  const limit = {
    rawValue: ' ＜0.5',
    normalizedValue: null,
    fallbackNumericValue: 0.5,
    normalizedUnit: null,
    rawUnit: 'mg/L',
    referenceLow: null,
    referenceHigh: 3,
  }
  expect(normalizeTrendNumericDisplay(limit, 'mg/L', [])).toEqual({
    sourceNormalizedValue: 0.5,
    sourceNormalizedUnit: 'mg/L',
    sourceReferenceLow: null,
    sourceReferenceHigh: 3,
    normalizedValue: null,
    normalizedUnit: 'mg/L',
    referenceLow: null,
    referenceHigh: 3,
    chartable: false,
    conversionAvailable: true,
    unitStatus: 'comparable',
  })
  const zero = { ...limit, rawValue: '0', normalizedValue: 0 }
  expect(normalizeTrendNumericDisplay(zero, 'mg/L', []).chartable).toBe(true)
  expect(normalizeTrendNumericDisplay(zero, 'g', []).chartable).toBe(true)
  expect(normalizeTrendNumericDisplay({ ...zero, rawUnit: '-' }, 'g', []).chartable).toBe(false)
})
