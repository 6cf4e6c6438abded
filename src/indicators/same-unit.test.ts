import { expect, test } from 'vitest'
import { isSameUnit } from '@/indicators/same-unit'

test.each([
  ['10^9/L', '×10⁹/L', 'x10^9 /L', '10*9/L', '10E9/L', '10(9)/L', '109/L', '10^9个/L', '10^9/升'],
  ['10^9/L', '10^3/µL', 'x10.e3/uL', 'K/uL', 'K/mm3', 'Thousand/mcL', 'Thous/uL', '1000/uL'],
  ['10^12/L', '10*6/uL', 'Million/uL'],
  ['/µL', 'cells/uL', '个/μL', '/mm³', '个/微升', '10^6/L'],
  ['mm/h', 'mm/hour', 'mm/1hr', 'mm/60min'],
  ['mL/min/1.73m²', 'ml/(min·1.73m²)', 'mL/min/1.73', 'mL/min/1.73 m^2'],
  ['mg/g', 'mg/g·Cr', 'mg/gCr', 'mg/gm', 'mg/g(creatinine)', 'mg/g肌酐'],
  ['mg/mg', 'mg/mgCr', 'mg/mg creat'],
  ['s', 'sec', 'Sec.', '秒'],
  ['mg/24h', 'mg/d', 'mg/24小时'],
  ['g/dL', 'gm/dl', 'ｇ／ｄＬ'],
  ['/HPF', '个/HP', '/hp'],
  [null, undefined, '', ' '],
])('one unit: %s', (unit, ...spellings) => {
  expect(spellings.filter((spelling) => !isSameUnit(unit, spelling))).toEqual([])
})

test.each([
  ['10^9/L', '10^12/L'],
  // Some laboratories print grams so.
  ['G/L', '10^9/L'],
  // Of calcium, one is half the other.
  ['mEq/L', 'mmol/L'],
  ['U/L', 'IU/L'],
  ['g/L', 'g/dL'],
  ['/HPF', '/LPF'],
  ['/HPF', '/µL'],
  ['mg', null],
])('%s is another unit than %s', (one, other) => {
  expect(isSameUnit(one, other)).toBe(false)
})
