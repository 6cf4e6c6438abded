import { expect, test } from 'vitest'
import { bodySignalChipColumns, cutIntoRows } from '@/check-in/controls/chip-rows'

test.each([
  { wanted: 4, width: 340, fontScale: 1, rows: ['abc', 'de'] },
  { wanted: 4, width: 350, fontScale: 1, rows: ['abcde'] },
  { wanted: 5, width: null, fontScale: 1, rows: ['abcde'] },
  { wanted: 4, width: 440, fontScale: 1.3, rows: ['abc', 'de'] },
  { wanted: 4, width: 446, fontScale: 1.3, rows: ['abcde'] },
  { wanted: 2, width: 440, fontScale: 1, rows: ['ab', 'cd', 'e'] },
  { wanted: 0, width: 440, fontScale: 1, rows: ['a', 'b', 'c', 'd', 'e'] },
])('puts chips in rows: $wanted columns on $width at $fontScale', (grid) => {
  const rows = cutIntoRows([...'abcde'], grid.wanted, grid.width, grid.fontScale)
  expect(rows.map((row) => row.join(''))).toEqual(grid.rows)
})

test.each([
  [['没出现', '偶尔', '频繁', '持续发作'], false, 2],
  [['没出现', '偶尔', '频繁', '持续发作'], true, 4],
  [['没出现', '偶尔', '持续发作'], false, 3],
  [['没有', '偶尔', '频繁', ' 持续 '], false, 4],
  [['没有', '偶尔', '频繁', '😣😣😣😣'], false, 2],
])('Lays out the levels %j in columns (wide: %s)', (labels, isWide, columns) => {
  const options = labels.map((label) => ({ value: label, label }))
  expect(bodySignalChipColumns(options, isWide)).toBe(columns)
})
