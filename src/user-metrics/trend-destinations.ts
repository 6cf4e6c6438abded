import { compareIds, compareNames } from '@/indicators/collation'
import {
  checkLocalMetricCompatibility,
  checkUserConfirmedMetricLaneCompatibility,
  type MetricLaneProfile,
} from '@/indicators/lane-compatibility'
import { buildLocalUserMetricMatchKey, localSpecimenFamily } from '@/indicators/match-keys'
import { comparableUnit, isSameUnit } from '@/indicators/same-unit'
import { projectKeyForIndicatorKey, stableTrendTargetKey } from '@/indicators/stable-trend-keys'
import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import type { ReportItem } from '@/results/report-item'
import { findRows } from '@/store/row-look-up'
import { distinctTexts, type MetricFacts, metricFacts } from '@/user-metrics/metric-facts'
import type { UserMetric, UserMetricRepositorySnapshot } from '@/user-metrics/records'
import { reportItemValueContext } from '@/user-metrics/report-line-values'

/** Why a trend suits a report line, the best reason first. */
const RANKS = ['confirmed_rule', 'exact_name', 'knowledge_tag', 'compatible'] as const
type TrendRank = (typeof RANKS)[number]

/** One trend offered for a report line: one series, or several that belong together. */
export interface ReportTrendTarget {
  groupId: string
  /** The series that stands for the trend, and the others with it. */
  metricId: string
  metricIds: readonly string[]
  displayName: string
  abbreviation: string | null
  normalizedName: string
  originKind: UserMetric['originKind']
  valueKind: UserMetric['valueKind']
  /** Null when the series differ in it. */
  standardUnitRaw: string | null
  specimenFamily: string | null
  recordCount: number
  rank: TrendRank
  indicatorIds: readonly string[]
  indicatorKeys: readonly string[]
  projectKeys: readonly string[]
  stableTargetKey: string | null
  aliases: readonly string[]
  /** The line may be put there by hand. */
  hasCompatibleLane: boolean
  /** The line may go there by itself. */
  hasAutomaticCompatibleLane: boolean
}

interface TrendRecommendation {
  recommendedMetricId: string | null
  /** The name of the trend that the line will be on. */
  displayName: string
  /** Saving the report starts that trend. */
  willCreate: boolean
}

export interface ReportTrendOptions extends TrendRecommendation {
  targets: readonly ReportTrendTarget[]
}

/** The trends that a report line could join, the best first, and the one it joins if nobody chooses. */
export function resolveReportTrendOptions(
  item: ReportItem,
  snapshot: UserMetricRepositorySnapshot,
  currentMetricId?: string | null,
): ReportTrendOptions {
  const line = describeLine(item)
  const candidates = snapshot.metrics
    .filter(({ state }) => state === 'active')
    .map((metric) => weighMetric(line, metric, snapshot))
  const targetKeys = new Set(candidates.map(({ logicalTargetKey }) => logicalTargetKey))
  const targets = [...targetKeys]
    .map((key) => findRows(candidates, 'logicalTargetKey', key))
    .map((series) => describeTarget(line, series, currentMetricId))
    .filter(
      (target) =>
        target.recordCount > 0 ||
        target.originKind === 'manual' ||
        reportTrendTargetContainsMetric(target, currentMetricId),
    )
    .sort(
      (a, b) =>
        RANKS.indexOf(a.rank) - RANKS.indexOf(b.rank) || compareNames(a.displayName, b.displayName),
    )
  return { ...recommendTrend(item, targets), targets }
}

/** A report line in the forms in which it is compared with every series. */
interface ReportLine {
  item: ReportItem
  lane: MetricLaneProfile
  matchKey: string
  normalizedName: string
  projectKey: string | null
}

function describeLine(item: ReportItem): ReportLine {
  const { valueKind, statusScale } = reportItemValueContext(item)
  return {
    item,
    lane: {
      valueKind,
      statusScale,
      specimenFamily: localSpecimenFamily(item.specimenHint),
      standardUnitRaw: item.unitRaw ?? null,
      methodKeys: distinctTexts([item.methodRaw]),
    },
    matchKey: buildLocalUserMetricMatchKey({
      rawName: item.rawName,
      specimen: item.specimenHint,
      valueKind,
      unit: item.unitRaw,
      method: item.methodRaw,
    }),
    normalizedName: normalizeUserMetricText(item.rawName),
    projectKey:
      item.indicatorProjectKey?.trim() ||
      item.indicator?.projectKey?.trim() ||
      projectKeyForIndicatorKey(item.indicatorKey || item.indicator?.key),
  }
}

/** One series, weighed for one report line. */
interface TrendTargetCandidate extends MetricFacts {
  metric: UserMetric
  rank: TrendRank
  eligible: boolean
  automaticEligible: boolean
}

function weighMetric(
  line: ReportLine,
  metric: UserMetric,
  snapshot: UserMetricRepositorySnapshot,
): TrendTargetCandidate {
  const facts = metricFacts(snapshot, metric)
  const rank = rankTarget(line, metric, facts)
  const { indicatorId } = line.item
  const byHand = checkUserConfirmedMetricLaneCompatibility(
    line.lane,
    metric,
    snapshot.conversions,
    distinctTexts([indicatorId]),
  )
  const byItself = checkLocalMetricCompatibility(
    line.lane,
    metric,
    snapshot.conversions,
    facts.indicatorIds.filter((id) => id === indicatorId),
  )
  const isSurelyTheSame = rank === 'confirmed_rule' || sharesKnowledge(line, facts)
  return {
    ...facts,
    metric,
    rank,
    eligible: byHand.compatible,
    // The same thing in a unit of its own gets a lane of its own within the trend.
    automaticEligible:
      byItself.compatible || (byItself.code === 'UNIT_NOT_CONVERTIBLE' && isSurelyTheSame),
  }
}

function rankTarget(line: ReportLine, metric: UserMetric, facts: MetricFacts): TrendRank {
  const isConfirmed = facts.rulesInUse.some(
    ({ source, matchKey }) => source === 'user_confirmed' && matchKey === line.matchKey,
  )
  if (isConfirmed) return 'confirmed_rule'
  const names = [metric.normalizedName, ...facts.rulesInUse.map((rule) => rule.normalizedAlias)]
  if (names.includes(line.normalizedName)) return 'exact_name'
  return sharesKnowledge(line, facts) ? 'knowledge_tag' : 'compatible'
}

/** Whether the line and the series are known to be about the same indicator. */
function sharesKnowledge({ item, projectKey }: ReportLine, facts: MetricFacts) {
  return (
    holds(facts.projectKeys, projectKey) ||
    holds(facts.indicatorKeys, item.indicatorKey) ||
    holds(facts.indicatorIds, item.indicatorId)
  )
}

function describeTarget(
  line: ReportLine,
  series: readonly TrendTargetCandidate[],
  currentMetricId: string | null | undefined,
): ReportTrendTarget {
  const representative = series.reduce((best, other) => {
    const difference =
      Number(other.metric.id === currentMetricId) - Number(best.metric.id === currentMetricId) ||
      exactLaneScore(line.lane, other.metric) - exactLaneScore(line.lane, best.metric) ||
      other.recordCount - best.recordCount ||
      compareIds(best.metric.id, other.metric.id)
    return difference > 0 ? other : best
  })
  const { metric, group } = representative
  const metrics = series.map((one) => one.metric)
  const units = new Set(metrics.map((one) => comparableUnit(one.standardUnitRaw)))
  const specimens = new Set(metrics.map((one) => one.specimenFamily))
  const projectKeys = distinctTexts(series.flatMap((one) => one.projectKeys))
  const indicatorKeys = distinctTexts(series.flatMap((one) => one.indicatorKeys))
  return {
    groupId: group?.id ?? metric.conceptId,
    metricId: metric.id,
    metricIds: metrics.map(({ id }) => id).sort(),
    displayName: group?.displayName ?? metric.displayName,
    abbreviation: metricSearchAbbreviation(line, representative),
    normalizedName: group?.normalizedName ?? metric.normalizedName,
    originKind: metrics.some(({ originKind }) => originKind === 'lab') ? 'lab' : 'manual',
    valueKind: metric.valueKind,
    standardUnitRaw: units.size === 1 ? metric.standardUnitRaw : null,
    specimenFamily: specimens.size === 1 ? metric.specimenFamily : null,
    recordCount: series.reduce((sum, { recordCount }) => sum + recordCount, 0),
    rank: RANKS.find((rank) => series.some((one) => one.rank === rank)) ?? 'compatible',
    indicatorIds: distinctTexts(series.flatMap((one) => one.indicatorIds)),
    indicatorKeys,
    projectKeys,
    stableTargetKey: stableTrendTargetKey({ projectKeys, indicatorKeys }),
    aliases: distinctTexts(series.flatMap((one) => one.aliases)),
    hasCompatibleLane: series.some(({ eligible }) => eligible),
    hasAutomaticCompatibleLane: series.some(({ automaticEligible }) => automaticEligible),
  }
}

/** How closely the values of a line fit a series as they are; the kind weighs most. */
function exactLaneScore(lane: MetricLaneProfile, metric: UserMetric) {
  const hasSameUnit = isSameUnit(lane.standardUnitRaw, metric.standardUnitRaw)
  const fitsSpecimen =
    !lane.specimenFamily || !metric.specimenFamily || lane.specimenFamily === metric.specimenFamily
  return (
    (lane.valueKind === metric.valueKind ? 4 : 0) + (hasSameUnit ? 2 : 0) + (fitsSpecimen ? 1 : 0)
  )
}

function metricSearchAbbreviation(line: ReportLine, facts: MetricFacts) {
  if (!sharesKnowledge(line, facts)) return facts.printedAbbreviation
  const { rawAbbreviation, indicator } = line.item
  return rawAbbreviation?.trim() || indicator?.abbreviation?.trim() || null
}

function recommendTrend(
  item: ReportItem,
  targets: readonly ReportTrendTarget[],
): TrendRecommendation {
  const newName = item.trendAssignmentMode === 'new' && item.trendNewMetricName?.trim()
  if (newName) return { recommendedMetricId: null, displayName: newName, willCreate: true }

  const chosen =
    item.trendAssignmentMode === 'existing' &&
    targets.find((target) => reportTrendTargetContainsMetric(target, item.trendTargetMetricId))
  const target = chosen || findAutomaticTarget(item, targets)
  return target
    ? { recommendedMetricId: target.metricId, displayName: target.displayName, willCreate: false }
    : { recommendedMetricId: null, displayName: item.rawName, willCreate: true }
}

/** The trend that a line joins by itself: only one that is surely about the same, or that the service named. */
function findAutomaticTarget(item: ReportItem, targets: readonly ReportTrendTarget[]) {
  const pool = targets.filter(
    (target) =>
      target.recordCount > 0 &&
      target.hasAutomaticCompatibleLane &&
      (target.originKind === 'lab' || target.rank === 'confirmed_rule'),
  )
  const bestRank = pool[0]?.rank ?? 'compatible'
  if (bestRank !== 'compatible') {
    return pool
      .filter(({ rank }) => rank === bestRank)
      .sort(
        (a, b) =>
          b.recordCount - a.recordCount ||
          compareIds(a.groupId, b.groupId) ||
          compareIds(a.metricId, b.metricId),
      )[0]
  }
  if (item.trendSuggestionSource !== 'llm') return undefined
  return pool.find(
    (target) =>
      target.originKind === 'lab' &&
      reportTrendTargetContainsMetric(target, item.trendSuggestionMetricId),
  )
}

/** Whether a new trend under the line's own name would be anything that isn't offered already. */
export function shouldOfferDefaultNewTrend({
  defaultName,
  currentName,
  currentWillCreate,
  targets,
}: {
  defaultName: string
  currentName: string
  currentWillCreate: boolean
  targets: readonly ReportTrendTarget[]
}) {
  const name = normalizeUserMetricText(defaultName)
  const isChosen = currentWillCreate && normalizeUserMetricText(currentName) === name
  const isTaken = targets.some(
    ({ originKind, normalizedName }) => originKind === 'lab' && normalizedName === name,
  )
  return name !== '' && !isChosen && !isTaken
}

export function reportTrendTargetContainsMetric(
  target: ReportTrendTarget | null | undefined,
  metricId: string | null | undefined,
) {
  return holds(target?.metricIds ?? [], metricId)
}

export function reportTrendTargetMatchesStableIndicator(
  target: ReportTrendTarget,
  indicator: { projectKey?: string | null; indicatorKeys: readonly string[] },
) {
  return (
    holds(target.projectKeys, indicator.projectKey?.trim()) ||
    indicator.indicatorKeys.some((key) => holds(target.indicatorKeys, key))
  )
}

function holds(texts: readonly string[], text: string | null | undefined) {
  return text ? texts.includes(text) : false
}
