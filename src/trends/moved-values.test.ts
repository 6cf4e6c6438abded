import { expect, test } from 'vitest'
import { findRows, idsOf } from '@/store/row-look-up'
import { createConversionPaths } from '@/trends/conversion-paths'
import { normalizeTrendNumericDisplay } from '@/trends/numeric-display'
import { findDrawnIn } from '@/user-metrics/changes/chosen-records'
import { reassignUserMetricRecords } from '@/user-metrics/changes/record-reassignment'
import { mergeUserMetrics, unmergeUserMetrics } from '@/user-metrics/changes/series-merging'
import type { UserMetricRepositorySnapshot } from '@/user-metrics/records'
import { findMetricGroup } from '@/user-metrics/snapshot-queries'
import { change, createPicker, snapshotOf, visible } from '@/user-metrics/snapshot.fixture'

type Snapshot = UserMetricRepositorySnapshot
type Unit = keyof typeof GRAMS

const GRAMS = { g: 1, mg: 1e-3, ug: 1e-6 }
const UNITS = Object.keys(GRAMS) as Unit[]

/** For each unit a series of results and one of typed-in values. Every value is 1000. */
const start: Snapshot = {
  ...snapshotOf(
    UNITS.flatMap((unit) => [
      {
        id: `lab-${unit}`,
        results: 2,
        resultKind: 'user_concept_observation',
        metric: { standardUnitRaw: unit },
      },
      { id: `typed-${unit}`, metric: { standardUnitRaw: unit, originKind: 'manual' } },
    ]),
  ),
  manualEntries: UNITS.flatMap((unit) =>
    [1, 2].map((n) => ({ id: `typed-${unit}-${n}`, metricId: `typed-${unit}`, updatedAt: '' })),
  ),
}

const recordsOf = ({ memberships, manualEntries }: Snapshot) => [...memberships, ...manualEntries]

/** What each value is in grams, as it is shown in the unit of its series. */
function weigh(snapshot: Snapshot) {
  const paths = createConversionPaths({
    operations: snapshot.operations,
    metrics: new Map(
      snapshot.metrics.map(({ id, standardUnitRaw, linkedIndicatorId, mergedIntoId }) => [
        id,
        {
          id,
          standard_unit_raw: standardUnitRaw,
          linked_indicator_id: linkedIndicatorId,
          linked_indicator_key: null,
          merged_into_id: mergedIntoId,
        },
      ]),
    ),
    conversions: [],
    sources: [],
  })
  return recordsOf(snapshot).map((record) => {
    const { id, metricId: metric_id } = record
    const series = findDrawnIn(snapshot, record)
    const isTyped = id.startsWith('typed')
    const path = isTyped
      ? paths.manualConversionPath({ id, metric_id }, series.id)
      : paths.evidenceConversionPath({ membership_id: id, metric_id }, series.id)
    const unit = id.split('-')[1]!
    const shown = normalizeTrendNumericDisplay(
      {
        rawValue: '1000',
        normalizedValue: 1000,
        fallbackNumericValue: null,
        normalizedUnit: unit,
        rawUnit: unit,
        referenceLow: null,
        referenceHigh: null,
      },
      series.standardUnitRaw,
      path,
    )
    const grams = shown.normalizedValue! * GRAMS[shown.normalizedUnit as Unit]
    return { id, grams: Number(grams.toPrecision(9)), unitStatus: shown.unitStatus }
  })
}

test.each([1, 2, 3, 4, 5, 6, 7, 8])(
  'wherever values are moved, none is lost or read wrongly (%i)',
  (seed) => {
    const pick = createPicker(seed)
    const trendOf = (snapshot: Snapshot, metric: Snapshot['metrics'][number]) =>
      findMetricGroup(snapshot, metric)!.id

    function moveSome(snapshot: Snapshot) {
      const some = <Row extends { id: string }>(rows: readonly Row[]) =>
        idsOf(rows.filter(() => pick([true, false, false])))
      const active = findRows(snapshot.metrics, 'state', 'active')
      const membershipIds = [...some(snapshot.memberships), pick(snapshot.memberships).id]
      const manualEntryIds = some(snapshot.manualEntries)
      const left = recordsOf(snapshot)
        .filter(({ id }) => [...membershipIds, ...manualEntryIds].includes(id))
        .map((record) => trendOf(snapshot, findDrawnIn(snapshot, record)))
      const target = pick([
        null,
        ...active.filter((metric) => !left.includes(trendOf(snapshot, metric))),
      ])
      const plan = reassignUserMetricRecords({
        membershipIds,
        manualEntryIds,
        sourceMetricIds: idsOf(active),
        ...(target
          ? { targetMetricId: target.id }
          : { newMetricName: `trend ${snapshot.metrics.length}` }),
      })
      return change(snapshot, plan).snapshot
    }

    function mergeTwo(snapshot: Snapshot) {
      const active = findRows(snapshot.metrics, 'state', 'active')
      if (active.length < 2) return snapshot
      const target = pick(findRows(active, 'originKind', 'lab'))
      const source = pick(active.filter((metric) => metric !== target))
      const merged = change(
        snapshot,
        mergeUserMetrics({ sourceMetricId: source.id, targetMetricId: target.id }),
      )
      const undone = change(merged.snapshot, unmergeUserMetrics(merged.result.id))
      expect(visible(undone.snapshot)).toEqual(visible(snapshot))
      return merged.snapshot
    }

    let snapshot = start
    for (let step = 0; step < 25; step += 1) {
      snapshot = pick([moveSome, moveSome, mergeTwo])(snapshot)
      expect(weigh(snapshot)).toEqual(weigh(start))
    }
  },
)
