import { expect, test } from 'vitest'
import { normalizeMethod, normalizeName } from '@/indicators/printed-names'

// Concepts on people's phones are found by these texts: none of them may ever change.
test.each([
  ['＊抗核抗体（间接免疫荧光法）', '抗核抗体'],
  ['**Anti－dsDNA　(ELISA)', 'anti-dsdna(elisa)'],
  ['β2-微球蛋白', 'beta2-微球蛋白'],
  ['Κ/λ轻链—比值(比浊法)(尿)', 'kappa/lambda轻链-比值(尿)'],
  ['ΑΣ ως', 'alphasigmaως'],
  // The micro sign is no letter.
  ['µ', 'µ'],
  [null, ''],
])('the name %s', (printed, normalized) => {
  expect(normalizeName(printed)).toBe(normalized)
})

test('a method that says nothing is none', () => {
  expect(normalizeMethod(' ELISA ')).toBe('elisa')
  expect(normalizeMethod('(散射比浊法)')).toBeNull()
})
