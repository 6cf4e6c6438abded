import type { UnitConversionRule } from '@/indicators/built-in-unit-conversions'
import { compareIds } from '@/indicators/collation'
import { findLocalReviewedUnitConversion } from '@/indicators/lane-compatibility'
import { isSameUnit } from '@/indicators/same-unit'
import { coreDomainGroupId, stableIndicatorDomain } from '@/indicators/stable-trend-keys'
import { findRows } from '@/store/row-look-up'
import { type ConversionPath, seriesLinkConversion } from '@/trends/conversion-paths'
import type {
  ConceptRow,
  GroupMemberRow,
  GroupRow,
  IndicatorSourceRow,
  MetricRow,
  SeriesLinkRow,
} from '@/trends/trend-rows'
import { latestOf } from '@/trends/trend-series'
import { ownConceptId } from '@/user-metrics/derived-ids'

/** Draws a series on the lane of its anchor, which may be itself. */
interface SeriesLink {
  metricId: string
  anchorId: string
  conversion: ConversionPath
}

/** What the person sees as one trend. */
export interface TrendGroup {
  id: string
  primaryConceptId: string
  displayName: string
  projectKey: string | null
  updatedAt: string
  conceptIds: readonly string[]
  seriesLinks: readonly SeriesLink[]
}

export function conceptIdOf(metric: MetricRow) {
  return metric.concept_id || ownConceptId(metric.id)
}

/** The stored groups, and a home group for every concept that is in none of them. */
export function listTrendGroups(rows: {
  concepts: readonly ConceptRow[]
  groups: readonly GroupRow[]
  members: readonly GroupMemberRow[]
  seriesLinks: readonly SeriesLinkRow[]
  metrics: readonly MetricRow[]
}): TrendGroup[] {
  const storedIds = new Set(rows.groups.map(({ id }) => id))
  const placed = new Set(
    rows.members
      .filter((member) => storedIds.has(member.group_id))
      .map((member) => member.concept_id),
  )
  const homeless = listConcepts(rows.concepts, rows.metrics).filter(({ id }) => !placed.has(id))
  const members = [...rows.members, ...homeless.map(({ id }) => ({ group_id: id, concept_id: id }))]
  const homes = homeless
    .filter(({ id }) => !storedIds.has(id))
    .map((concept) => ({ ...concept, primary_concept_id: concept.id, knowledge_project_key: null }))

  return [...rows.groups, ...homes].map((group) => ({
    id: group.id,
    primaryConceptId: group.primary_concept_id,
    displayName: group.display_name,
    projectKey: group.knowledge_project_key,
    updatedAt: group.updated_at,
    conceptIds: findRows(members, 'group_id', group.id).map((member) => member.concept_id),
    seriesLinks: findRows(rows.seriesLinks, 'group_id', group.id).map((link) => ({
      metricId: link.metric_id,
      anchorId: link.anchor_metric_id,
      conversion: seriesLinkConversion(link),
    })),
  }))
}

/** Series whose concept isn't there, as in records from before there were any, are shown all the same. */
function listConcepts(concepts: readonly ConceptRow[], metrics: readonly MetricRow[]) {
  const knownIds = new Set(concepts.map(({ id }) => id))
  const missing = metrics
    .map((metric) => ({ ...metric, id: conceptIdOf(metric) }))
    .filter(({ id }) => !knownIds.has(id))
  return [...concepts, ...new Map(missing.map((concept) => [concept.id, concept])).values()]
}

interface CoreDomain {
  /** The stable form of the indicator or project that is measured. */
  key: string
  /** Newest first, and what ties them to it. */
  metrics: readonly MetricRow[]
  sources: readonly IndicatorSourceRow[]
}

/**
 * Joins groups whose series measure one built-in indicator under different names. Only home groups of a
 * single concept are joined, and none that the person has put apart. The result is shown, never stored.
 */
export function joinCoreDomains(
  groups: readonly TrendGroup[],
  record: {
    activeMetrics: readonly MetricRow[]
    indicatorSources: readonly IndicatorSourceRow[]
    conversions: readonly UnitConversionRule[]
    separatedMetricIds: ReadonlySet<string | null>
    countOf: (metric: MetricRow) => number
  },
): TrendGroup[] {
  const homes = new Set(groups.filter(isHomeOfOne).map(({ id }) => id))
  const joined: TrendGroup[] = []
  const firstOfConcept = new Map(record.activeMetrics.map((one) => [ownConceptId(one.id), one]))
  for (const measured of findCoreDomains(record.activeMetrics, record.indicatorSources)) {
    // Results that the person has moved into a trend about something else don't draw all others after them.
    const metrics = measured.metrics.filter((metric) => {
      const first = firstOfConcept.get(conceptIdOf(metric))
      return !first || isOfDomain(first, measured)
    })
    const domain = { ...measured, metrics }
    const conceptIds = distinct(domain.metrics.map(conceptIdOf))
    const mayJoin =
      conceptIds.length > 1 &&
      conceptIds.every((id) => homes.has(id)) &&
      !domain.metrics.some(({ id }) => record.separatedMetricIds.has(id))
    if (!mayJoin) continue
    // A concept joins once, with the first of its indicators.
    for (const id of conceptIds) homes.delete(id)
    const anchor = chooseAnchor(domain, record.countOf)
    joined.push({
      id: coreDomainGroupId(domain.key),
      primaryConceptId: conceptIdOf(anchor),
      displayName: anchor.display_name,
      projectKey: /^project:(.+)$/s.exec(domain.key)?.[1] ?? null,
      updatedAt: latestOf(domain.metrics.map((metric) => metric.updated_at)),
      conceptIds,
      seriesLinks: domain.metrics.map((metric) =>
        linkToAnchor(metric, anchor, domain, record.conversions),
      ),
    })
  }
  const joinedIds = new Set(joined.flatMap(({ conceptIds }) => conceptIds))
  return [...groups.filter(({ id }) => !joinedIds.has(id)), ...joined]
}

function isHomeOfOne({ id, primaryConceptId, conceptIds }: TrendGroup) {
  return id === primaryConceptId && conceptIds.length === 1 && conceptIds[0] === id
}

function findCoreDomains(
  activeMetrics: readonly MetricRow[],
  indicatorSources: readonly IndicatorSourceRow[],
): CoreDomain[] {
  const sources = indicatorSources.map((source) => ({
    ...source,
    domain: stableIndicatorDomain({
      indicatorKey: source.indicator_key,
      legacyIndicatorId: source.indicator_id,
    }),
  }))
  const measured = activeMetrics.flatMap((metric) =>
    findRows(sources, 'metric_id', metric.id).map(({ domain }) => ({ domain, metric })),
  )
  return distinct(sources.map(({ domain }) => domain))
    .filter((domain) => domain !== null)
    .map((domain) => ({
      key: domain,
      metrics: distinct(findRows(measured, 'domain', domain).map(({ metric }) => metric)),
      sources: findRows(sources, 'domain', domain),
    }))
}

function isOfDomain({ id, linked_indicator_id: indicatorId }: MetricRow, { sources }: CoreDomain) {
  return sources.some(
    (source) =>
      source.metric_id === id || (indicatorId !== null && source.indicator_id === indicatorId),
  )
}

/** The series of the indicator itself leads; without one, that with the most values. */
function chooseAnchor({ metrics, sources }: CoreDomain, countOf: (metric: MetricRow) => number) {
  const ofIndicator = new Set(
    sources
      .filter((source) => source.source_kind === 'core_indicator')
      .map((source) => source.metric_id),
  )
  const isNumeric = (metric: MetricRow) => Number(metric.value_kind === 'numeric')
  const [largest] = [...metrics].sort(
    (a, b) => countOf(b) - countOf(a) || isNumeric(b) - isNumeric(a) || compareIds(a.id, b.id),
  )
  return metrics.find(({ id }) => ofIndicator.has(id)) ?? largest!
}

function linkToAnchor(
  metric: MetricRow,
  anchor: MetricRow,
  { sources }: CoreDomain,
  conversions: readonly UnitConversionRule[],
): SeriesLink {
  const conversion = findLocalReviewedUnitConversion(
    { standardUnitRaw: metric.standard_unit_raw },
    { standardUnitRaw: anchor.standard_unit_raw },
    conversions,
    sources
      .flatMap((source) => [source.indicator_id, source.indicator_key])
      .filter((id) => id !== null),
  )
  const isComparable =
    conversion !== null || isSameUnit(metric.standard_unit_raw, anchor.standard_unit_raw)
  return {
    metricId: metric.id,
    anchorId: metric.value_kind === anchor.value_kind && isComparable ? anchor.id : metric.id,
    conversion: conversion ? [conversion] : [],
  }
}

function distinct<Item>(items: readonly Item[]) {
  return [...new Set(items)]
}
