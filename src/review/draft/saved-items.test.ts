import { beforeEach, describe, expect, test } from 'vitest'
import {
  getLocalLabReportByServerId,
  listLocalObservationsByReport,
} from '@/reports/lab-report-store'
import { persistMaterialDraft } from '@/reports/papers/material-store'
import { saveLocalReviewSnapshotAndRebuildObservations } from '@/reports/report-rebuild'
import { crp, iron, readResults, saveReviewedReport } from '@/reports/saved-report.fixture'
import { sameSavedItem } from '@/reports/saved-results'
import type { LocalObservation } from '@/results/observation-records'
import type { ReportItem } from '@/results/report-item'
import { createReportReviewSnapshot, parseReportReviewSnapshot } from '@/results/review-snapshot'
import {
  localObservationToReportItem,
  mergeSnapshotWithLocalObservations,
} from '@/review/draft/saved-items'
import { getDb } from '@/store/local-db'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const line: ReportItem = { id: 'line', reportId: 'r', rawName: 'C3', verificationStatus: '' }
const result = (known: Partial<LocalObservation> = {}): LocalObservation => ({
  id: 'result',
  indicatorId: null,
  indicatorKey: null,
  indicatorNameZh: '补体C3',
  displayCategory: 'activity',
  canonicalUnit: 'g/L',
  observedAt: '2026-01-05',
  valueKind: 'numeric',
  rawValue: '0,9 g/L',
  rawUnit: 'g/L',
  rawFlag: 'L',
  rawReferenceRange: '0.9-1.8',
  normalizedValue: 0.9,
  normalizedUnit: 'g/L',
  normalizedRefLow: 0.9,
  normalizedRefHigh: 1.8,
  hospitalName: null,
  reportType: null,
  sourceReportId: 'r',
  sourceReportItemId: null,
  reportImageUri: null,
  verificationStatus: 'verified',
  createdAt: '',
  ...known,
})

test('a result becomes a line with its indicator, where it has one', () => {
  expect(localObservationToReportItem(result(), 'r')).toMatchObject({
    id: 'result',
    rawName: '补体C3',
    resultNumeric: 0.9,
    matchConfidence: null,
    indicator: null,
  })
  expect(localObservationToReportItem(result({ indicatorId: 'c3' }), 'r')).toMatchObject({
    matchConfidence: 100,
    indicator: { key: '', displayNameZh: '补体C3', trendable: true },
  })
})

test.each<[boolean, Partial<ReportItem>, Partial<LocalObservation>]>([
  [true, { indicatorKey: 'c3' }, { indicatorKey: 'c3' }],
  [false, { indicator: { key: 'c4' }, rawName: '补体C3' }, { indicatorKey: 'c3' }],
  [true, { indicatorId: '1' }, { indicatorId: '1' }],
  [false, { indicatorId: '1', rawName: '补体C3' }, { indicatorId: '2' }],
  [true, { indicatorId: '1', canonicalName: '补体C3' }, {}],
  [true, { indicatorId: '1', indicator: { displayNameZh: '补体C3' } }, {}],
  [false, { canonicalName: '补体C3' }, {}],
  [true, { rawName: '＊补体 ｃ3（免疫比浊法）' }, {}],
  [true, { rawName: 'β2—GP1 (IgG)' }, { indicatorNameZh: 'β2-gp1（IgG）' }],
  [false, { rawName: '补体C3(复查)' }, {}],
])('it is %s that %o and %o are one result', (expected, item, observation) => {
  expect(sameSavedItem({ ...line, ...item }, result(observation))).toBe(expected)
})

test('each result belongs to one line, and those without any stand behind the lines', () => {
  const trendable = { key: 'c3', trendable: true }
  const c3: ReportItem = { ...line, id: 'a', indicator: trendable, matchConfidence: 60 }
  const lines = [c3, { ...c3, id: 'b' }, { ...line, id: 'c', rawName: '血沉' }]
  const merged = mergeSnapshotWithLocalObservations(
    lines,
    [
      result({ indicatorKey: 'c3' }),
      result({ id: 'esr', indicatorId: 'esr', indicatorNameZh: '血沉' }),
      result({ id: 'left', indicatorNameZh: '铁蛋白' }),
    ],
    'r',
  )
  expect(merged).toEqual([
    lines[0],
    lines[1],
    expect.objectContaining({
      id: 'c',
      indicatorId: 'esr',
      indicator: expect.objectContaining({ displayNameZh: '血沉' }),
      matchConfidence: 100,
      verificationStatus: 'verified',
    }),
    expect.objectContaining({ id: 'left', rawName: '铁蛋白' }),
  ])
})

test('a line never takes the indicator of another line with the same name', () => {
  const inUrine = { ...line, id: 'urine', rawName: '肌酐' }
  const inBlood = { ...line, id: 'blood', rawName: '肌酐', indicatorKey: 'creatinine' }
  const creatinine = { indicatorId: '1', indicatorKey: 'creatinine', indicatorNameZh: '肌酐' }
  const results = [result({ ...creatinine, sourceReportItemId: 'blood' })]
  const merged = mergeSnapshotWithLocalObservations([inUrine, inBlood], results, 'r')
  expect(merged).toMatchObject([inUrine, { id: 'blood', indicatorId: '1' }])
})

describe('a result that no saved line tells of', () => {
  beforeEach(async () => {
    const db = await openNewRecord()
    await saveReviewedReport([crp, iron])
    // As an older version left it; since then the person has moved it to the other trend.
    await db.exec(`
      UPDATE lab_reports SET review_snapshot_json = json_remove(review_snapshot_json, '$.items[0]');
      UPDATE observations SET source_report_item_id = NULL;
      UPDATE user_metric_memberships SET source_report_item_id = NULL, assigned_by = 'merge',
          metric_id = (SELECT metric_id FROM user_metric_memberships
            WHERE source_report_item_id = 'iron')
        WHERE source_report_item_id = 'crp';`)
  })

  async function openReview() {
    const report = await getLocalLabReportByServerId('report')
    const { items } = parseReportReviewSnapshot(report!.reviewSnapshotJson)!
    const observations = await listLocalObservationsByReport('report')
    return mergeSnapshotWithLocalObservations(items, observations, 'report')
  }
  const snapshotOf = (items: readonly ReportItem[]) => createReportReviewSnapshot('report', items)

  test('outlasts edits of other lines, in its place', async () => {
    const db = await getDb()
    const before = await readResults(db)
    const baseline = await openReview()
    expect(baseline).toMatchObject([{ id: 'iron' }, { rawName: 'C反应蛋白' }])

    const edited = baseline.map((one) => (one.id === 'iron' ? { ...one, resultRaw: '13' } : one))
    const describe = (items: ReportItem[]) => ({ report: { id: 'report' }, items })
    await persistMaterialDraft('lab_report', 'report', describe(edited), null, describe(baseline))
    await saveLocalReviewSnapshotAndRebuildObservations('report', snapshotOf(edited), {
      baseline: snapshotOf(baseline),
    })
    const after = await readResults(db)
    expect(after).toMatchObject([{ value: '13' }, { value: '5.6' }])
    const placeOf = (value: string, results: typeof after) =>
      results
        .filter((one) => Object.values(one).includes(value))
        .map(({ id, trend }) => [id, trend])
    expect(placeOf('5.6', after)).toEqual(placeOf('5.6', before))
  })

  test('goes when the person deletes it', async () => {
    const baseline = await openReview()
    await saveLocalReviewSnapshotAndRebuildObservations('report', snapshotOf([baseline[0]!]), {
      baseline: snapshotOf(baseline),
    })
    expect(await readResults(await getDb())).toMatchObject([{ line: 'iron' }])
  })
})
