/*
 * Checks the lab matrix from two sides. The layout tests send made-up trends through the row,
 * segment and page steps and compare only counts and offsets, so wording and style can change
 * without breaking them. The others build the finished HTML and look at row classes, at the order
 * of range and source, and at escaping.
 */
import { expect, test } from 'vitest'
import { buildLabMatrixDocument, buildPortraitMatrixSection } from '@/export/document/lab-matrix'
import {
  estimatedLines,
  matrixRows,
  matrixRowSegments,
  matrixSegmentPages,
} from '@/export/document/lab-matrix-sheets'
import { makeExportGroup, makeExportPoint, textOf } from '@/export/export.fixture'
import type { TrendPoint } from '@/trends/trend-records'

/**
 * Counts months down from December, so the newest comes first: dates(3) gives 2026-12-01,
 * 2026-11-01 and 2026-10-01. More than 12 would run into month 00.
 */
const dates = (count: number) =>
  Array.from({ length: count }, (_, index) => `2026-${String(12 - index).padStart(2, '0')}-01`)
const groupOn = (name: string, days: string[]) =>
  makeExportGroup(
    name,
    days.map((observedAt) => makeExportPoint({ observedAt, rawName: name })),
  )

const layOut = (...groups: ReturnType<typeof groupOn>[]) =>
  matrixSegmentPages(matrixRowSegments(matrixRows(groups)))
/**
 * Reduces a sheet to name, number of dates shown and how many newer dates went before, which is
 * what the splitting decides.
 */
const rowsOf = ({ segments }: ReturnType<typeof layOut>[number]) =>
  segments.map(({ group, buckets, offset }) => [group.displayName, buckets.length, offset])

test('newest dates of all trends come first, then the older ones on sheets of their own', () => {
  // The twelve dates of 乙 are cut into two runs of six. The second has offset 6 and shares no
  // sheet with the newest dates of 甲.
  expect(layOut(groupOn('甲', dates(3)), groupOn('乙', dates(12))).map(rowsOf)).toEqual([
    [
      ['甲', 3, 0],
      ['乙', 6, 0],
    ],
    [['乙', 6, 6]],
  ])
})

test('few dates leave no empty columns: trends stand side by side', () => {
  const once = Array.from({ length: 12 }, (_, index) => groupOn(`第 ${index} 项`, dates(1)))
  const often = Array.from({ length: 3 }, (_, index) => groupOn(`常查 ${index}`, dates(4)))
  const columnsOf = ({ dates: shown, indicators, segments }: ReturnType<typeof layOut>[number]) => [
    shown,
    indicators,
    segments.length,
  ]
  // Twelve trends of one date fit three abreast, which makes four table rows.
  expect(layOut(...once).map(columnsOf)).toEqual([[1, 3, 12]])
  // A single trend with two dates widens the columns for the whole sheet, so only two trends fit
  // side by side and the 13 segments share it.
  expect(layOut(...once, groupOn('两次', dates(2))).map(columnsOf)).toEqual([[2, 2, 13]])
  // Trends with four dates would cost the others too many empty columns, so they get a sheet of
  // their own.
  expect(layOut(...once, ...often).map(columnsOf)).toEqual([
    [1, 3, 12],
    [4, 1, 3],
  ])
})

test('what is too high for a sheet beside others stands alone, and may go on on the next page', () => {
  const long = makeExportGroup(
    '长',
    dates(3).map((observedAt) =>
      makeExportPoint({ observedAt, chartable: false, resultRaw: '见原报告描述'.repeat(400) }),
    ),
  )
  const groups = [groupOn('甲', dates(1)), long, groupOn('乙', dates(1))]
  expect(layOut(...groups)).toHaveLength(3)
  const html = buildLabMatrixDocument({ includeLabMatrix: true, organizedLabGroups: groups }, '五')
  // Two parts after the split mean that exactly one row has the class, the one with the long text.
  expect(html!.split('<tr class="large">')).toHaveLength(2)
})

test.each([
  ['免'.repeat(18), 1],
  ['免'.repeat(19), 2],
  ['a'.repeat(32), 1],
  ['短\n'.concat('长'.repeat(40)), 3],
])('%s takes %i lines of 18', (text, lines) => {
  expect(estimatedLines(text, 18)).toBe(lines)
})

test('the range that a typed-in value was judged by is not told as that of its hospital', () => {
  const range = { referenceLow: 90, referenceHigh: 180 }
  const linesOf = (sourceKind: TrendPoint['sourceKind'], more: Partial<TrendPoint> = {}) => {
    const groups = [makeExportGroup('补体C3', [makeExportPoint({ ...range, sourceKind, ...more })])]
    return textOf(
      buildLabMatrixDocument({ includeLabMatrix: true, organizedLabGroups: groups }, '五')!,
    )
  }
  expect(linesOf('report')).toContain('参考 90 - 180 · 云汀市中心医院')
  expect(linesOf('manual_hospital')).toContain('云汀市中心医院 · 参考 90 - 180（取自其他检验单）')
  // The limits from the source take the place of 90 to 180 here, so the expected text has 79 -
  // 152.
  const limit = { chartable: false, sourceReferenceLow: 79, sourceReferenceHigh: 152 }
  expect(linesOf('manual_self', limit)).toContain('个人记录 · 参考 79 - 152（取自其他检验单）')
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
    // The sum is 0.30000000000000004 in floating point, so this covers the rounding as well as the
    // escaped sign.
    expect(html).toContain('&lt;= 0.3')
    expect(html).not.toContain('<script>')
  }
  expect(buildLabMatrixDocument({ ...payload, includeLabMatrix: false }, '五')).toBeNull()
})
