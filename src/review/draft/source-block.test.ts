import { expect, test } from 'vitest'
import type { ReportItem } from '@/results/report-item'
import { foldSourceBlock } from '@/review/draft/source-block'

const line = (id: string, resultRaw: string, sourceBlockKey: string | null): ReportItem => ({
  id,
  reportId: 'report',
  rawName: `项目${id}`,
  resultRaw,
  resultNumeric: 1,
  sourceBlockKey,
  verificationStatus: 'unverified',
})
const lines = [
  line('other', '5.2', null),
  line('sign', '阳性', 'block'),
  line('between', '7', null),
  line('titer', '1:320', 'block'),
]

test('a split result becomes one line of text in the place of its first part', () => {
  const fold = (chosen: ReportItem) =>
    foldSourceBlock(lines, chosen).map(({ id, resultRaw }) => `${id}: ${resultRaw}`)
  expect(fold(lines[3]!)).toEqual(['other: 5.2', 'titer: 阳性 1:320', 'between: 7'])
  expect(fold({ ...lines[1]!, sourceTextRaw: ' 阳性（1:320） ' })[1]).toBe('sign: 阳性（1:320）')
  expect(foldSourceBlock(lines, lines[1]!)[1]).toMatchObject({
    resultNumeric: null,
    componentKind: 'text',
    isPreferredForCoreTrend: false,
    matchReason: '[user_raw_text]',
  })
})
