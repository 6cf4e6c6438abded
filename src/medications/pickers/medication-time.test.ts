import { expect, test } from 'vitest'
import {
  formatMedicationTime,
  medicationTimeIndexFromOffset,
  parseMedicationTime,
} from '@/medications/pickers/medication-time'

test.each([
  ['23:59', 23, 59],
  ['00:00', 0, 0],
  ['24:00', 8, 0],
  ['12:60', 8, 0],
  ['8:00', 8, 0],
  ['09:15:00', 8, 0],
  [' 09:15', 8, 0],
  ['', 8, 0],
])('"%s" is read as %i:%i', (text, hour, minute) => {
  expect(parseMedicationTime(text)).toEqual({ hour, minute })
})

test.each([
  [7, 5, '07:05'],
  [25, -3, '23:00'],
  [7.5, 59.5, '08:59'],
  [NaN, 30, '00:30'],
])('%d and %d are written as %s', (hour, minute, text) => {
  expect(formatMedicationTime(hour, minute)).toBe(text)
})

test.each([
  [72, 24, 48, 2],
  [-30, 24, 48, 0],
  [5000, 24, 48, 23],
  [100, 24, 0, 0],
  [NaN, 24, 48, 0],
  [100, 0, 48, 0],
])('at %d, of %i rows of %i, row %i stands in the middle', (offset, count, height, row) => {
  expect(medicationTimeIndexFromOffset(offset, count, height)).toBe(row)
})
