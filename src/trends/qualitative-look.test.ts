import { expect, test } from 'vitest'
import { qualitativeDisplayValue, qualitativeVisual } from '@/trends/qualitative-look'

test.each([
  ['阴性', [], 0, '-', '#A8D4B9'],
  ['阳性', [], 2, '+', '#f8d9cb'],
  ['±', [0, 1, 2, 3, 4], 1, '±', '#f8d9cb'],
  ['+++', [0, 1, 2, 3, 4], 4, '+++', '#c96b4e'],
  ['+', [0, 2, 3], 2, '+', '#f8d9cb'],
  ['++', [0, 2, 3], 3, '++', '#c96b4e'],
  ['黄色 ', [0, 2], null, '黄色', '#F5F0E6'],
  [null, [], null, '—', '#F5F0E6'],
])('"%s" on the grades %o', (result, scale, grade, symbol, fill) => {
  expect(qualitativeVisual(result, scale)).toMatchObject({ grade, symbol, fill })
})

test('nothing at all is shown as asked for, and an empty text as it is', () => {
  expect([null, '', ' ++ '].map((result) => qualitativeDisplayValue(result, '无'))).toEqual([
    '无',
    '',
    '++',
  ])
})
