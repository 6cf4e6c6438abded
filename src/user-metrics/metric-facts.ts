import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import { findRows } from '@/store/row-look-up'
import { workInSlices } from '@/store/work-in-slices'
import type {
  UserMetric,
  UserMetricGroup,
  UserMetricRepositorySnapshot,
  UserMetricRule,
} from '@/user-metrics/records'
import { findSeparatedMetricIds } from '@/user-metrics/separated-metrics'
import { findMetricGroup, metricIndicatorDomains } from '@/user-metrics/snapshot-queries'
import { findCommonDomain, metricStableProjectKeys } from '@/user-metrics/trend-projects'

type Snapshot = UserMetricRepositorySnapshot

/** What the whole record says about one series. */
export interface MetricFacts {
  group: UserMetricGroup | undefined
  /** Series with the same key are offered as one trend. */
  logicalTargetKey: string
  recordCount: number
  indicatorIds: readonly string[]
  indicatorKeys: readonly string[]
  projectKeys: readonly string[]
  rulesInUse: readonly UserMetricRule[]
  /** Every name that the series goes by, those printed on reports included. */
  aliases: readonly string[]
  printedAbbreviation: string | null
}

/** Nothing changes a loaded snapshot, so what was worked out from it holds for as long as it is kept. */
export function oncePerSnapshot<Value extends object>(workOut: (snapshot: Snapshot) => Value) {
  const known = new WeakMap<Snapshot, Value>()
  return (snapshot: Snapshot) => {
    const value = known.get(snapshot) ?? workOut(snapshot)
    known.set(snapshot, value)
    return value
  }
}

const knownFacts = oncePerSnapshot(() => new Map<string, MetricFacts>())

export function metricFacts(snapshot: Snapshot, metric: UserMetric): MetricFacts {
  const known = knownFacts(snapshot)
  const facts = known.get(metric.id) ?? gatherFacts(snapshot, metric)
  known.set(metric.id, facts)
  return facts
}

const separatedMetricIds = oncePerSnapshot(({ operations }) => findSeparatedMetricIds(operations))

const printedNames = oncePerSnapshot(
  (snapshot) =>
    new Map(snapshot.printedNames.map(({ membershipId, rawName }) => [membershipId, rawName])),
)

/** Works everything out beforehand, in slices between which the screen can answer. */
export function prepareReportTrendIndex(snapshot: Snapshot) {
  const steps = [
    () => printedNames(snapshot),
    ...snapshot.metrics.map((metric) => () => metricFacts(snapshot, metric)),
  ]
  return workInSlices(steps, (step) => step())
}

function gatherFacts(snapshot: Snapshot, metric: UserMetric): MetricFacts {
  const group = findMetricGroup(snapshot, metric)
  const memberships = findRows(snapshot.memberships, 'metricId', metric.id)
  const manualEntries = findRows(snapshot.manualEntries, 'metricId', metric.id)
  const rules = findRows(snapshot.rules, 'metricId', metric.id)
  const rulesInUse = rules.filter(({ disabledAt }) => !disabledAt)
  const printed = distinctTexts(memberships.map(({ id }) => printedNames(snapshot).get(id)))

  const isAloneAtHome =
    group?.id === metric.conceptId &&
    group.primaryConceptId === metric.conceptId &&
    findRows(snapshot.groupMembers, 'groupId', group.id).length === 1
  const mayJoinOthers = !separatedMetricIds(snapshot).has(metric.id) && (isAloneAtHome || !group)

  return {
    group,
    logicalTargetKey:
      (mayJoinOthers && findCommonDomain(snapshot, [metric])) ||
      (group ? `group:${group.id}` : `metric:${metric.id}`),
    recordCount: memberships.length + manualEntries.length,
    indicatorIds: metricIndicatorDomains(snapshot, metric),
    indicatorKeys: distinctTexts([metric.linkedIndicatorKey?.trim()]),
    projectKeys: [...metricStableProjectKeys(snapshot, metric)],
    rulesInUse,
    aliases: distinctTexts([
      metric.displayName,
      metric.normalizedName,
      group?.displayName,
      group?.normalizedName,
      ...rulesInUse.map(({ normalizedAlias }) => normalizedAlias),
      ...printed.flatMap((name) => [name, normalizeUserMetricText(name)]),
    ]),
    printedAbbreviation:
      printed.map((name) => name.trim()).find((name) => ABBREVIATION.test(name)) ?? null,
  }
}

const ABBREVIATION = /^[a-z][a-z0-9+\-./_]{0,15}$/i

/** Each text once, without blank ones. */
export function distinctTexts(texts: readonly (string | null | undefined)[]): string[] {
  return [...new Set(texts.filter((text): text is string => Boolean(text?.trim())))]
}
