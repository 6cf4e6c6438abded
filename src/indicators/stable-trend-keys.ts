import { getLocalIndicatorGroupingKey } from '@/indicators/catalog-lookup'
import { stableUserMetricHash } from '@/indicators/user-metric-hash'

type Key = string | null | undefined

/** The project on whose trend an indicator belongs; an indicator without one is its own project. */
export function projectKeyForIndicatorKey(indicatorKey: Key) {
  return getLocalIndicatorGroupingKey(indicatorKey) ?? (indicatorKey?.trim() || null)
}

/** What a result is about, in a form that outlives the ids of rows. */
export function stableIndicatorDomain(indicator: {
  projectKey?: Key
  indicatorKey?: Key
  legacyIndicatorId?: Key
}) {
  const project = indicator.projectKey?.trim() || projectKeyForIndicatorKey(indicator.indicatorKey)
  if (project) return `project:${project}`
  const legacyId = indicator.legacyIndicatorId?.trim()
  return legacyId ? `legacy:${legacyId}` : null
}

/**
 * The id of the trend that joins whatever measures one domain. It is worked out wherever it is needed and
 * stored by nobody.
 */
export function coreDomainGroupId(domain: string) {
  const legacyId = /^legacy:(.+)$/s.exec(domain)?.[1]
  return `core-domain-${legacyId ?? stableUserMetricHash(domain)}`
}

/** Names a trend by what all of its series are about, or not at all when they differ. */
export function stableTrendTargetKey(trend: {
  projectKeys: readonly Key[]
  indicatorKeys: readonly Key[]
}) {
  const project = findOnlyKey(trend.projectKeys)
  if (project) return `project:${project}`
  const indicator = findOnlyKey(trend.indicatorKeys)
  return indicator ? `indicator:${indicator}` : null
}

function findOnlyKey(keys: readonly Key[]) {
  const [first, ...others] = new Set(keys.filter(Boolean))
  return others.length === 0 ? first : undefined
}

export interface StableTrendTarget {
  kind: 'project' | 'indicator'
  value: string
}

/** A key without a known beginning is that of an indicator. */
export function parseStableTrendTargetKey(key: Key): StableTrendTarget | null {
  const text = key?.trim()
  if (!text) return null
  if (/^project:./.test(text)) return { kind: 'project', value: text.slice('project:'.length) }
  return { kind: 'indicator', value: text.replace(/^indicator:(?=.)/, '') }
}
