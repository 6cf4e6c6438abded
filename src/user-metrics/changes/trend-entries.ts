/*
 * Decides which series of a trend a typed-in value belongs to and builds the change that stores
 * it. The preferred series leads to the trend, and the active series shown there are filtered by
 * kind, scale and unit. If one fits, only an entry is written. Otherwise a new series, its link to
 * a lane and the entry are created together.
 */
import { isSameUnit } from '@/indicators/same-unit'
import { parseTiterResult } from '@/indicators/titers'
import { findRows } from '@/store/row-look-up'
import type { UserMetricPlan } from '@/user-metrics/change-set'
import { describeManualEntry, describeManualSeries } from '@/user-metrics/changes/custom-metrics'
import { activeGroupAnchors } from '@/user-metrics/changes/grouping-selection'
import { linkSeries } from '@/user-metrics/changes/series-links'
import type { ManualMetricEntryInput } from '@/user-metrics/manual-metric-values'
import type {
  ManualMetricEntry,
  UserMetric,
  UserMetricGroup,
  UserMetricRepositorySnapshot,
} from '@/user-metrics/records'
import {
  activeGroupSeries,
  findMetricGroup,
  requireConcept,
  requireMetric,
  unitConversionSnapshot,
} from '@/user-metrics/snapshot-queries'
import { findCommonIndicator } from '@/user-metrics/trend-projects'

type Snapshot = UserMetricRepositorySnapshot

/** A value for the trend that the person looks at, wherever in it the value belongs. */
export interface ManualTrendEntryInput extends Omit<
  ManualMetricEntryInput,
  'metricId' | 'inputKind'
> {
  /**
   * Leads to the trend, and is chosen before others that fit equally well.
   */
  preferredMetricId: string
  /** The series that the trend shows. Some may be stored in other trends. */
  candidateMetricIds: readonly string[]
  valueKind: UserMetric['valueKind']
  statusScale: string | null
}

/** Adds a value to a series of its kind and unit, or to a new one where the trend has none. */
export function addManualMetricEntryToProject(
  input: ManualTrendEntryInput,
): UserMetricPlan<ManualMetricEntry> {
  return (snapshot, now, newId) => {
    const preferred = requireMetric(snapshot, input.preferredMetricId)
    const group = findMetricGroup(snapshot, preferred)
    if (!group) throw new Error('USER_METRIC_GROUP_NOT_FOUND')
    // Checked before any series is looked for, so that an unreadable titer cannot create an empty
    // series.
    if (input.statusScale === 'titer' && !parseTiterResult(input.resultRaw)) {
      throw new Error('MANUAL_METRIC_TITER_INVALID')
    }
    const inTrend = activeGroupSeries(snapshot, group.id)
    // Candidates that are unknown or no longer active drop out. Series of the trend are matched by
    // object identity, so they must be the snapshot's own row objects.
    const shown = findRows(snapshot.metrics, 'state', 'active').filter(
      (metric) => inTrend.includes(metric) || input.candidateMetricIds.includes(metric.id),
    )
    const fitting = shown.filter((metric) => fitsSeries(input, metric))
    // Without the preferred series, the first fit in snapshot order is taken. A value in mg, with
    // an mg/dL series preferred, goes to the first mg series shown.
    const known = fitting.includes(preferred) ? preferred : fitting[0]
    if (known) {
      const entry = describeManualEntry(input, known, now, newId)
      return { result: entry, changes: { manualEntryCreates: [entry] } }
    }

    const { normalizedUnit, valueKind, statusScale, referenceLow, referenceHigh } = input
    // The unit and reference range come from the input, the name from the trend and the specimen
    // family from the preferred series. The common indicator is sought among all series shown,
    // including candidates stored in other trends.
    const metric = describeManualSeries(
      {
        id: `metric-${newId()}`,
        conceptId: requireConcept(snapshot, group.primaryConceptId).id,
        displayName: group.displayName,
        normalizedName: group.normalizedName,
        valueKind,
        standardUnitRaw: normalizedUnit,
        referenceLow,
        referenceHigh,
        specimenFamily: preferred.specimenFamily,
        statusScale,
        ...findCommonIndicator(snapshot, shown),
      },
      now,
    )
    const entry = describeManualEntry(input, metric, now, newId)
    // The new series is not in the snapshot yet, so the search sees only lanes that exist already.
    const lane = findLane(snapshot, metric, group)
    return {
      result: entry,
      changes: {
        metrics: [metric],
        groupSeriesLinks: [linkSeries(snapshot, metric, lane, group.id, now)],
        manualEntryCreates: [entry],
      },
    }
  }
}

function fitsSeries(input: ManualTrendEntryInput, metric: UserMetric) {
  // Kind and scale must be equal. The unit decides for numeric values only, so words and titers
  // fit whatever unit is given.
  return (
    metric.valueKind === input.valueKind &&
    metric.statusScale === input.statusScale &&
    (isSameUnit(input.normalizedUnit, metric.standardUnitRaw) || input.valueKind !== 'numeric')
  )
}

/** The first lane whose unit the values can be converted to, or one of their own. */
function findLane(snapshot: Snapshot, metric: UserMetric, { id }: UserMetricGroup) {
  const lane = activeGroupAnchors(snapshot, id).find(
    (anchor) =>
      anchor.valueKind === metric.valueKind &&
      anchor.statusScale === metric.statusScale &&
      unitConversionSnapshot(snapshot, metric, anchor),
  )
  // Drawn on its own lane if nothing converts, as for mmol/L beside mg/dL and mg.
  return lane ?? metric
}
