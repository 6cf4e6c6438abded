import { expect, test } from 'vitest'
import {
  buildLocalUserMetricMatchKey,
  buildLocalUserMetricSourceContext,
  localSpecimenFamily,
} from '@/indicators/match-keys'

test.each([
  ['Serum', 'blood'],
  ['全血', 'blood'],
  ['晨尿', 'urine'],
  ['尿（隐血）', 'urine'],
  ['脑脊液', '脑脊液'],
  [' \u3000', null],
  [null, null],
])('the specimen %s', (specimen, family) => {
  expect(localSpecimenFamily(specimen)).toBe(family)
})

// Remembered rules and sources are found by these texts: none of them may ever change.
test('keys of a result', () => {
  const full = { specimen: '血清', valueKind: 'numeric', unit: 'µmol / L', method: '酶法 A' }
  expect(buildLocalUserMetricMatchKey({ rawName: ' 肌酐（Cr）', ...full })).toBe(
    '肌酐(cr)|blood|numeric|umol/l|酶法a',
  )
  expect(buildLocalUserMetricSourceContext(full)).toBe('blood|numeric|umol/l|酶法a')

  const bare = { specimen: null, valueKind: 'numeric', unit: ' ', method: undefined }
  expect(buildLocalUserMetricMatchKey({ rawName: null, ...bare })).toBe(
    '|unknown|numeric|unitless|methodless',
  )
})
