import { expect, test } from 'vitest'
import { buildLabMatrixDocument, buildPortraitMatrixSection } from '@/export/document/lab-matrix'
import {
  estimatedLines,
  matrixRows,
  matrixRowSegments,
  matrixSegmentPages,
} from '@/export/document/lab-matrix-sheets'
import { makeExportGroup, makeExportPoint } from '@/export/export.fixture'

const dates = (count: number) =>
  Array.from({ length: count }, (_, index) => `2026-${String(12 - index).padStart(2, '0')}-01`)
const groupOn = (name: string, days: string[]) =>
  makeExportGroup(
    name,
    days.map((observedAt) => makeExportPoint({ observedAt, rawName: name })),
  )

const layOut = (...groups: ReturnType<typeof groupOn>[]) =>
  matrixSegmentPages(matrixRowSegments(matrixRows(groups))).map((sheet) =>
    sheet.map(({ group, buckets, offset }) => [group.displayName, buckets.length, offset]),
  )

test('newest dates of all trends come first, then the older ones on sheets of their own', () => {
  expect(layOut(groupOn('甲', dates(3)), groupOn('乙', dates(12)))).toEqual([
    [
      ['甲', 3, 0],
      ['乙', 6, 0],
    ],
    [['乙', 6, 6]],
  ])
})

test('what is too high for a sheet beside others stands alone', () => {
  const long = makeExportGroup('长', [
    makeExportPoint({ chartable: false, resultRaw: '见原报告描述'.repeat(120) }),
  ])
  expect(layOut(groupOn('甲', dates(1)), long, groupOn('乙', dates(1)))).toHaveLength(3)
})

test.each([
  ['免'.repeat(18), 1],
  ['免'.repeat(19), 2],
  ['a'.repeat(32), 1],
  ['短\n'.concat('长'.repeat(40)), 3],
])('%s takes %i lines of 18', (text, lines) => {
  expect(estimatedLines(text, 18)).toBe(lines)
})

test('what people and hospitals wrote stays text', () => {
  const group = makeExportGroup('<b>甲</b>', [
    makeExportPoint({ hospitalName: '<script>', rawName: 'A&B', referenceHigh: 0.1 + 0.2 }),
  ])
  const payload = { includeLabMatrix: true, organizedLabGroups: [group] }
  const landscape = buildLabMatrixDocument(payload, '五')!
  for (const html of [landscape, buildPortraitMatrixSection(payload, '五')]) {
    expect(html).toContain('&lt;b&gt;甲&lt;/b&gt;')
    expect(html).toContain('&lt;script&gt;')
    expect(html).toContain('A&amp;B')
    expect(html).toContain('&lt;= 0.3')
    expect(html).not.toContain('<script>')
  }
  expect(buildLabMatrixDocument({ ...payload, includeLabMatrix: false }, '五')).toBeNull()
})
