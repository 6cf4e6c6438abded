import { beforeEach, describe, expect, test } from 'vitest'
import type { Database } from '@/platform/database.types'
import { changeInManyLives, readWholeRecord } from '@/reports/dying-phone.fixture'
import { saveLabReport } from '@/reports/lab-report-store'
import { getLocalMaterial, markLocalMaterialDeleted } from '@/reports/papers/material-store'
import {
  rebuildLocalReportSnapshotInOpenTransaction,
  saveLocalReviewSnapshotAndRebuildObservations,
} from '@/reports/report-rebuild'
import { crp, iron, readResults, saveReviewedReport } from '@/reports/saved-report.fixture'
import type { ReportItem } from '@/results/report-item'
import { createReportReviewSnapshot, type ReportReviewSnapshot } from '@/results/review-snapshot'
import { runUserMetricGroupingMigration } from '@/user-metrics/older-versions/grouping-migration'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import {
  rebuildUserMetricGroupingInTransaction,
  reconcileUserMetricIdentitiesInTransaction,
} from '@/user-metrics/result-places'

let db: Database

beforeEach(async () => {
  db = await openNewRecord()
})

const snapshotOf = (items: readonly ReportItem[], version = 7): ReportReviewSnapshot => ({
  ...createReportReviewSnapshot('report', items),
  version,
})

describe('lines edited in the review', () => {
  test('become those of the report, which gets a draft if it had none', async () => {
    await saveLabReport({ serverId: 'report', reviewSnapshot: snapshotOf([crp, iron], 5) })
    const edited = snapshotOf([{ ...crp, resultRaw: '6.5' }, iron])
    const saved = await saveLocalReviewSnapshotAndRebuildObservations('report', edited)
    expect(saved).toMatchObject({
      report: { serverId: 'report' },
      observations: [{ rawValue: '6.5', sourceReportItemId: 'crp' }],
    })
    const material = await getLocalMaterial('lab_report', 'report')
    expect(material).toMatchObject({ state: 'saved' })
    expect(JSON.parse(material!.original_json).items).toMatchObject([{ resultRaw: '5.6' }, {}])
    expect(JSON.parse(material!.draft_json).items).toMatchObject([{ resultRaw: '6.5' }, {}])
  })

  test('leave alone what has been saved since they were opened', async () => {
    await saveReviewedReport([crp, iron])
    const baseline = snapshotOf([crp, iron])
    const first = snapshotOf([{ ...crp, resultRaw: '6.5' }, iron])
    const second = snapshotOf([crp, { ...iron, resultRaw: '13' }])
    await saveLocalReviewSnapshotAndRebuildObservations('report', first, { baseline })
    await saveLocalReviewSnapshotAndRebuildObservations('report', second, { baseline })
    expect(await readResults(db)).toMatchObject([{ value: '6.5' }, { value: '13' }])
  })

  test('change nothing without their report, or while a repair works on it', async () => {
    const save = () => saveLocalReviewSnapshotAndRebuildObservations('report', snapshotOf([crp]))
    await expect(save()).rejects.toThrow('LOCAL_REPORT_NOT_FOUND')
    await saveLabReport({ serverId: 'report' })
    await db.exec(`
      INSERT INTO lab_history_repair_runs
        (id, client_run_id, status, total_reports, started_at, updated_at)
        VALUES ('run', 'run', 'queued', 1, '', '')`)
    await expect(save()).rejects.toThrow('LAB_HISTORY_REPAIR_IN_PROGRESS')
    expect(await getLocalMaterial('lab_report', 'report')).toBeNull()
  })
})

const service = { key: 'crp', displayNameZh: 'C反应蛋白', canonicalUnit: 'mg/L', trendable: true }
const known: ReportItem = { ...crp, indicatorId: 'service-crp', indicator: service }
const withResult = (line: ReportItem, result: number): ReportItem => ({
  ...line,
  resultRaw: `${result}`,
  resultNumeric: result,
})

const saveOldLines = (items: readonly ReportItem[], options = {}) =>
  saveLocalReviewSnapshotAndRebuildObservations('report', snapshotOf(items, 5), options)

describe('lines of an older version', () => {
  beforeEach(async () => {
    await saveLabReport({ serverId: 'report', reportDate: '2026-01-05' })
  })

  test('have one result each, on one trend', async () => {
    await saveOldLines([
      known,
      { ...withResult(known, 7), id: 'again' },
      { ...known, id: 'converted', unitRaw: 'mg/dL' },
      { ...crp, id: 'by key' },
      { ...known, id: 'private', isPreferredForCoreTrend: false },
      { ...iron, id: 'silent', resultRaw: '' },
      { ...known, id: 'untracked', matchReason: '[user_untracked]' },
      iron,
    ])
    const results = await readResults(db)
    expect(results).toMatchObject([
      { line: 'again', kind: 'core', normalized: 7 },
      { line: 'by key', kind: 'core', normalized: 5.6, unit: 'mg/L' },
      { line: 'converted', kind: 'core', normalized: 56, unit: 'mg/L' },
      { line: 'crp', kind: 'core', normalized: 5.6 },
      { line: 'iron', kind: 'private' },
      { line: 'private', kind: 'private' },
      { line: 'silent', kind: 'private' },
      { line: 'untracked', kind: 'private' },
    ])
    expect(results.every(({ trend }) => trend)).toBe(true)
    await saveOldLines([known, iron])
    expect(await readResults(db)).toMatchObject([{ line: 'crp' }, { line: 'iron' }])
  })

  test.each([
    ['one of their own', iron, '13'],
    [
      'that of an indicator',
      { ...crp, unitRaw: null, indicatorKey: 'ana', resultRaw: '阴性' },
      '+',
    ],
  ])('stay on their trend when one is corrected: %s', async (_, line, resultRaw) => {
    await saveLabReport({ serverId: 'other', reportDate: '2026-02-05' })
    await saveOldLines([line])
    await saveLocalReviewSnapshotAndRebuildObservations('other', {
      ...createReportReviewSnapshot('other', [{ ...line, id: 'other' }]),
      version: 5,
    })
    const corrected = snapshotOf([{ ...line, resultRaw, resultNumeric: null }])
    await saveLocalReviewSnapshotAndRebuildObservations('report', corrected)
    const results = await readResults(db)
    expect(new Set(results.map(({ trend }) => trend)).size).toBe(1)
    // As on a new phone.
    expect(await runUserMetricGroupingMigration({ force: true })).toBe(true)
    expect(await readResults(db)).toEqual(results)
  })

  test('have the numbers that are printed, even if an earlier version misread them', async () => {
    const misread = { resultRaw: '1,234.5', resultNumeric: 1.234 }
    await saveOldLines([
      { ...known, ...misread },
      { ...iron, ...misread },
    ])
    expect(await readResults(db)).toMatchObject([{ normalized: 1234.5 }, { normalized: 1234.5 }])
  })

  test('lose what an earlier version made of a thousand', async () => {
    const wbc = {
      ...crp,
      indicatorKey: 'wbc',
      resultRaw: '7,200',
      resultNumeric: 7200,
      unitRaw: '/µL',
    }
    await saveOldLines([wbc])
    await db.exec("UPDATE observations SET normalized_value = 0.0072, normalized_unit = '10^9/L'")
    await saveOldLines([wbc])
    expect(await readResults(db)).toMatchObject([{ normalized: 7.2, unit: '10^9/L' }])
  })

  test('keep how earlier results of theirs were converted', async () => {
    await saveOldLines([known])
    const setResult = () =>
      db.exec(`
        UPDATE observations
        SET normalized_value = 56, normalized_unit = 'ng/mL', normalized_ref_high = 80`)
    const readNormalized = () =>
      db.first(
        'SELECT id, normalized_value AS value, normalized_ref_high AS high FROM observations',
      )
    await setResult()
    const before = (await readNormalized()) as { id: string }
    await saveOldLines([known])
    expect(await readNormalized()).toEqual(before)
    await saveOldLines([withResult(known, 7)])
    expect(await readNormalized()).toEqual({ ...before, value: 70 })

    // The factor of one indicator isn't that of another.
    await setResult()
    const esr = { key: 'esr', displayNameZh: '血沉', canonicalUnit: 'mg/L', trendable: true }
    await saveOldLines([{ ...known, indicatorId: 'esr', indicatorKey: 'esr', indicator: esr }])
    expect(await readNormalized()).toEqual({ id: before.id, value: 5.6, high: 8 })
  })

  test('take over results that were stored without their line', async () => {
    await db.exec(`
      INSERT INTO observations (id, indicator_id, indicator_name_zh, observed_at, raw_value, raw_unit,
          source_report_id, created_at)
        VALUES ('old crp', 'service-crp', 'CRP', '', '5', 'mg/L', 'report', '2020'),
          ('old iron', NULL, '血清铁', '', '12', 'μmol/L', 'report', '2020')`)
    await saveOldLines([iron, known, { ...known, id: 'second' }])
    const results = await readResults(db)
    expect(results).toMatchObject([
      { line: 'crp', id: 'old crp', value: '5.6' },
      { line: 'iron', kind: 'private' },
      { line: 'second', kind: 'core' },
    ])
    expect(results.every(({ trend }) => trend)).toBe(true)
  })
})

/** As the repair of the lab history rewrites reports. */
const repair = (items: readonly ReportItem[], resetManualMembershipItemIds: string[] = []) =>
  db.transaction(async (tx) => {
    await rebuildLocalReportSnapshotInOpenTransaction(tx, 'report', snapshotOf(items), {
      preserveManualMemberships: true,
      rebuildGrouping: false,
      resetManualMembershipItemIds,
    })
    await rebuildUserMetricGroupingInTransaction(tx)
    await reconcileUserMetricIdentitiesInTransaction(tx)
  })

const moveToOtherTrend = (lineId: string) =>
  db.run(
    `UPDATE user_metric_memberships
      SET id = 'moved ' || source_report_item_id, assigned_by = 'merge', metric_id = (
        SELECT metric_id FROM user_metric_memberships WHERE source_report_id = 'other')
      WHERE source_report_item_id = ?`,
    [lineId],
  )

describe('a repaired report', () => {
  beforeEach(async () => {
    await saveReviewedReport([{ ...crp, id: 'esr', indicatorKey: 'esr' }], { id: 'other' })
    await saveReviewedReport([known, iron])
  })

  test('keeps its results on the trends to which the person moved them', async () => {
    await moveToOtherTrend('crp')
    await moveToOtherTrend('iron')
    const results = await readResults(db)
    await repair([known, iron])
    expect(await readResults(db)).toEqual(results)

    await repair([known, iron], ['crp'])
    const after = await readResults(db)
    expect(after[0]).toMatchObject({ line: 'crp', assignedBy: 'migration' })
    expect(after[0]!.lane).not.toBe(results[0]!.lane)
    expect(after.slice(1)).toEqual(results.slice(1))
  })

  test('keeps merged results even if they never told their line', async () => {
    await moveToOtherTrend('crp')
    const before = await readResults(db)
    await db.exec(`
      UPDATE observations SET source_report_item_id = NULL WHERE source_report_id = 'report';
      UPDATE user_metric_memberships SET source_report_item_id = NULL WHERE id = 'moved crp'`)
    await repair([known, iron])
    expect((await readResults(db))[0]).toEqual(before[0])
  })

  test('keeps the results of unchanged lines as they are, even if they never told their line', async () => {
    await db.exec('UPDATE observations SET source_report_item_id = NULL')
    const before = (await readResults(db)).filter(({ line }) => line !== 'iron')
    await db.transaction((tx) =>
      rebuildLocalReportSnapshotInOpenTransaction(tx, 'report', snapshotOf([known, iron]), {
        preserveManualMemberships: true,
        rebuildGrouping: true,
        changedItemIds: ['iron'],
      }),
    )
    const after = await readResults(db)
    expect(after.filter(({ line }) => line !== 'iron')).toEqual(before)
    expect(after).toHaveLength(before.length + 1)
  })

  test('keeps a range that the person corrected', async () => {
    await repair([{ ...iron, referenceRangeRaw: '9-27', referenceLow: 5, referenceHigh: null }])
    const range = 'normalized_ref_low AS low, normalized_ref_high AS high'
    expect(await db.all(`SELECT ${range} FROM user_lab_concept_observations`)).toEqual([
      { low: 9, high: 27 },
    ])
  })

  test('has a draft whose lines belong where its own do', async () => {
    const cleared = { ...known, indicatorId: null, indicatorKey: null, indicator: null }
    await repair([{ ...cleared, isPreferredForCoreTrend: false }, iron])
    expect(await readResults(db)).toMatchObject([
      { line: 'crp', kind: 'private' },
      { line: 'esr' },
      { line: 'iron' },
    ])
    const { draft_json, local_revision, committed_revision } = (await getLocalMaterial(
      'lab_report',
      'report',
    ))!
    expect(JSON.parse(draft_json).items[0]).toMatchObject({
      indicatorId: null,
      isPreferredForCoreTrend: false,
    })
    expect(local_revision).toBe(committed_revision)
  })

  test('is rewritten as a whole or not at all', async () => {
    expect(await changeInManyLives(db, () => repair([iron]))).toBeGreaterThan(20)
    await db.transaction((tx) => markLocalMaterialDeleted('lab_report', 'report', tx))
    const before = await readWholeRecord(db)
    await expect(repair([known])).rejects.toThrow('LOCAL_MATERIAL_DELETED')
    expect(await readWholeRecord(db)).toEqual(before)
  })
})

test('lines go to the trends chosen for them, or are marked where those are gone', async () => {
  await saveLabReport({ serverId: 'report' })
  const lines: ReportItem[] = [
    { ...known, trendAssignmentMode: 'new', trendNewMetricName: '复查' },
    { ...iron, trendAssignmentMode: 'existing', trendTargetMetricId: 'gone' },
  ]
  await saveOldLines(lines, { applyTrendAssignmentItemIds: ['crp', 'iron'] })
  expect(
    await db.all(`
      SELECT display_name AS trend, needs_review AS needsReview
      FROM user_metric_memberships
      JOIN user_metrics ON user_metrics.id = metric_id
      ORDER BY source_report_item_id`),
  ).toEqual([
    { trend: '复查', needsReview: 0 },
    { trend: '血清铁', needsReview: 1 },
  ])
})
