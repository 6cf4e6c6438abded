import { describe, expect, test } from 'vitest'
import type { TrendResultType } from '@/trends/trend-records'
import {
  compareTrendResultTypes,
  parseTrendQualitative,
  qualitativeTrendSymbol,
  titerLadderIndex,
} from '@/trends/trend-results'

describe('grades', () => {
  test.each([
    ['阴性（－）', 0],
    ['Not Detected', 0],
    ['−', 0],
    ['弱阳性', 1],
    ['＋／－', 1],
    ['Positive', 2],
    ['＋＋', 3],
    ['阳性(+++)', 4],
    ['阳性（2+）', 3],
    ['5+', 6],
    ['positive_12', 13],
    ['3', 4],
    ['13+', undefined],
    ['+'.repeat(13), undefined],
    ['阳性(13+)', undefined],
    ['0', undefined],
    ['0.5', undefined],
    ['1:80', undefined],
    [' ', undefined],
    [null, undefined],
  ])('%s', (text, grade) => {
    expect(parseTrendQualitative(text)?.grade).toBe(grade)
  })

  test('are named for the scale', () => {
    expect(parseTrendQualitative('＋＋')).toEqual({
      key: 'positive_2',
      grade: 3,
      symbol: '++',
      label: '阳性 ++',
    })
    expect(['阴性', '可疑', '+++', '++++', '黄色'].map(qualitativeTrendSymbol)).toEqual([
      '-',
      '±',
      '+++',
      '4+',
      null,
    ])
  })
})

test('a titer stands on the nearest rung of its ladder', () => {
  const ladder = [40, 80, 160, 320]
  expect([100, 40, 5000, 0, -80, Infinity].map((titer) => titerLadderIndex(titer, ladder))).toEqual(
    [1, 0, 3, null, null, null],
  )
  expect(titerLadderIndex(80, [])).toBeNull()
})

test('result types have one order', () => {
  const types: TrendResultType[] = ['history', 'quant', 'qual', 'titer']
  expect(types.sort(compareTrendResultTypes)).toEqual(['quant', 'titer', 'qual', 'history'])
})
