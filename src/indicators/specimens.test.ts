import { expect, test } from 'vitest'
import { specimenFamily, specimenFromReportType, specimensCompatible } from '@/indicators/specimens'

test('families of specimens', () => {
  expect(['24h尿', ' Serum ', '静脉血', 'CSF', ' ', null].map(specimenFamily)).toEqual([
    'urine',
    'blood',
    'blood',
    'csf',
    null,
    null,
  ])
  expect(specimensCompatible('血清', 'plasma')).toBe(true)
  expect(specimensCompatible('血清', ' ')).toBe(true)
  expect(specimensCompatible('血清', '尿液')).toBe(false)
  const types = ['尿常规', 'Urinalysis', '血常规', 'blood_test', '血脂', null]
  expect(types.map(specimenFromReportType)).toEqual([
    'urine',
    'urine',
    'blood',
    'blood',
    null,
    null,
  ])
})
