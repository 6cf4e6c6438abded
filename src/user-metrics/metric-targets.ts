/*
 * Finds the places to which chosen records, or a whole series, could go. The loading functions
 * fetch a snapshot and hand it to filters that work on it in memory, which go through the active
 * series, check them against the source and sort them by name. A move accepts a unit that cannot
 * be converted if both series are known to be the same thing. A merge needs units that fit, and in
 * addition a sign that the two are the same. The ranked list of trends is built differently: it
 * turns the source into a line of a report and has that matched.
 */
import { compareNames } from '@/indicators/collation'
import { checkLocalMetricCompatibility } from '@/indicators/lane-compatibility'
import { comparableUnit } from '@/indicators/same-unit'
import { projectKeyForIndicatorKey } from '@/indicators/stable-trend-keys'
import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import type { ReportItem } from '@/results/report-item'
import { findRows } from '@/store/row-look-up'
import {
  assertDrawnIn,
  type ChosenRecords,
  findChosenRecords,
} from '@/user-metrics/changes/chosen-records'
import { prepareReportTrendIndex } from '@/user-metrics/metric-facts'
import type { UserMetric, UserMetricRepositorySnapshot } from '@/user-metrics/records'
import { loadUserMetricRepositorySnapshot } from '@/user-metrics/repository'
import { metricAliases, requireMetric } from '@/user-metrics/snapshot-queries'
import {
  type ReportTrendTarget,
  resolveReportTrendOptions,
} from '@/user-metrics/trend-destinations'
import {
  sharedSourceIndicatorIds,
  sharesStableProjectIdentity,
} from '@/user-metrics/trend-projects'

type Snapshot = UserMetricRepositorySnapshot

/** Records to move, and the series in which the person sees them. */
export interface ReassignSelection extends ChosenRecords {
  /**
   * The move filter ignores this when sourceMetricIds has entries, but the ranked list still
   * searches by it.
   */
  sourceMetricId: string
  /** All of the series, where the records are in several. */
  sourceMetricIds?: readonly string[]
}

/** The trends that the records could go to, the likeliest first. */
export async function listLogicalReassignTargets(
  selection: ReassignSelection,
): Promise<readonly ReportTrendTarget[]> {
  // One snapshot serves the check, the source and the ranking, so the three cannot disagree about
  // what is stored.
  const snapshot = await loadUserMetricRepositorySnapshot()
  // Refuses records that have moved meanwhile.
  filterCompatibleReassignTargets(snapshot, selection)
  const source = requireMetric(snapshot, selection.sourceMetricId)
  // Awaited here because the ranking on the next line is synchronous and cannot wait for anything
  // itself.
  await prepareReportTrendIndex(snapshot)
  return resolveReportTrendOptions(metricAsTrendSearchItem(source), snapshot, source.id).targets
}

/** A series as a line of a report, to find the trends that suit it. */
export function metricAsTrendSearchItem(metric: UserMetric): ReportItem {
  const { displayName, valueKind, linkedIndicatorKey } = metric
  // The name, links, unit, specimen and first method come from the series. The ids of the line and
  // its report are made up, and the result is a sample that shows the kind of value and is no
  // measurement.
  return {
    id: `search-${metric.id}`,
    reportId: 'local-search',
    indicatorId: metric.linkedIndicatorId,
    indicatorKey: linkedIndicatorKey,
    indicatorProjectKey: projectKeyForIndicatorKey(linkedIndicatorKey),
    rawName: displayName,
    canonicalName: displayName,
    resultRaw: sampleResult(metric),
    resultNumeric: valueKind === 'numeric' ? 0 : null,
    unitRaw: metric.standardUnitRaw,
    specimenHint: metric.specimenFamily,
    methodRaw: metric.methodKeys[0],
    verificationStatus: 'verified',
  }
}

/** A result by which the line is known to be of the series' kind. */
function sampleResult({ valueKind, statusScale }: UserMetric) {
  if (valueKind === 'numeric') return '0'
  if (valueKind === 'ordinal') return '阴性'
  // Ordinal series have returned by now, so the scale matters just for the remaining kinds: a
  // categorical series on the titer scale gives '1:80', plain text gives '记录'.
  return statusScale === 'titer' ? '1:80' : '记录'
}

/** The series that the records could go to without anyone looking at them first. */
export async function listCompatibleReassignTargets(
  selection: ReassignSelection,
): Promise<UserMetric[]> {
  const snapshot = await loadUserMetricRepositorySnapshot()
  // The filter has sorted by name already, so the copy that stays is the first by name.
  return dedupeCompatibleReassignTargets(filterCompatibleReassignTargets(snapshot, selection))
}

/**
 * Throws if a chosen record is unknown or has left its series, so callers can also use it as a
 * check and drop the list. A target has to suit every source series, not just one of them.
 */
export function filterCompatibleReassignTargets(
  snapshot: Snapshot,
  selection: ReassignSelection,
): UserMetric[] {
  const { memberships, manualEntries } = findChosenRecords(snapshot, selection)
  const records = [...memberships, ...manualEntries]
  // Comes before the sources are looked up: an empty selection gives an empty list even if its
  // series is unknown.
  if (records.length === 0) return []
  const { sourceMetricId, sourceMetricIds = [] } = selection
  // A list with entries replaces the single id and is not added to it. An empty list counts as
  // none.
  const sourceIds = sourceMetricIds.length > 0 ? sourceMetricIds : [sourceMetricId]
  const sources = sourceIds.map((id) => requireMetric(snapshot, id))
  assertDrawnIn(snapshot, records, sourceIds)

  // Sources are left out by comparing objects, which works because sources and targets come from
  // the same snapshot. Results of laboratories go to laboratory series alone; a selection of
  // typed-in values may go to either kind.
  return findRows(snapshot.metrics, 'state', 'active')
    .filter(
      (target) =>
        !sources.includes(target) &&
        (target.originKind === 'lab' || memberships.length === 0) &&
        sources.every((source) => canJoin(snapshot, source, target)),
    )
    .sort(compareMetrics)
}

/** Values of the same thing may join in another unit, too: they get a lane of their own. */
function canJoin(snapshot: Snapshot, source: UserMetric, target: UserMetric) {
  const sharedIds = sharedSourceIndicatorIds(snapshot, source, target)
  const { compatible, code } = checkLocalMetricCompatibility(
    source,
    target,
    snapshot.conversions,
    sharedIds,
  )
  // Just this one code is forgiven, and only with shared source indicators or a shared project. A
  // target refused for another reason, such as its specimen, stays refused.
  return (
    compatible ||
    (code === 'UNIT_NOT_CONVERTIBLE' &&
      (sharedIds.length > 0 || sharesStableProjectIdentity(snapshot, source, target)))
  )
}

/** Leaves the first of all series that the person could not tell apart. */
export function dedupeCompatibleReassignTargets(metrics: readonly UserMetric[]): UserMetric[] {
  const seen = new Set<string>()
  return metrics.filter((metric) => {
    // The order of the input decides which copy survives, so sort before calling this.
    const looks = describeLooks(metric)
    const isNew = !seen.has(looks)
    seen.add(looks)
    return isNew
  })
}

function describeLooks(metric: UserMetric) {
  const { linkedIndicatorId, displayName, methodKeys } = metric
  // The first identity that exists is used: project key, then indicator id, then name, whose
  // prefix keeps it from matching an id. The methods are cleaned, emptied of blanks and sorted, so
  // ['B', 'A'] looks like ['A', 'B'], and [''] looks like no method.
  return [
    projectKeyForIndicatorKey(metric.linkedIndicatorKey) ??
      linkedIndicatorId ??
      `name:${normalizeUserMetricText(displayName)}`,
    comparableUnit(metric.standardUnitRaw),
    metric.valueKind,
    normalizeUserMetricText(metric.specimenFamily),
    normalizeUserMetricText(metric.statusScale),
    methodKeys.map(normalizeUserMetricText).filter(Boolean).sort(),
  ].join('|')
}

/** The series that one could be merged into. */
export async function listCompatibleMergeTargets(metricId: string): Promise<UserMetric[]> {
  return filterCompatibleMergeTargets(await loadUserMetricRepositorySnapshot(), metricId)
}

/**
 * Throws if the series is unknown. Fitting units are not enough here: the two must also share a
 * source indicator, a project or an alias.
 */
export function filterCompatibleMergeTargets(snapshot: Snapshot, metricId: string): UserMetric[] {
  const source = requireMetric(snapshot, metricId)
  const aliases = metricAliases(snapshot, source)
  // One alias in common is enough.
  const sharesAlias = (target: UserMetric) =>
    [...metricAliases(snapshot, target)].some((alias) => aliases.has(alias))

  return findRows(snapshot.metrics, 'state', 'active')
    .filter((target) => {
      const sharedIds = sharedSourceIndicatorIds(snapshot, source, target)
      const { conversions } = snapshot
      // A typed-in series may be merged into either kind, a laboratory series just into another of
      // laboratories.
      return (
        target !== source &&
        (target.originKind === 'lab' || source.originKind === 'manual') &&
        checkLocalMetricCompatibility(source, target, conversions, sharedIds).compatible &&
        (sharedIds.length > 0 ||
          sharesStableProjectIdentity(snapshot, source, target) ||
          sharesAlias(target))
      )
    })
    .sort(compareMetrics)
}

/**
 * Series with equal names compare as equal, and the stable sort then keeps them in the order of
 * the snapshot.
 */
function compareMetrics(a: UserMetric, b: UserMetric) {
  return compareNames(a.displayName, b.displayName)
}
