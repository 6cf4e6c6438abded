import type { UniversalTrendSummary } from '@/trends/trends-api'

/** One of lab reports, with a number as its newest result. */
export function trendWith(known: Partial<UniversalTrendSummary>): UniversalTrendSummary {
  const canonicalName = known.canonicalName ?? known.displayName ?? 'trend'
  return {
    canonicalName,
    displayName: canonicalName,
    count: 4,
    valueKind: 'numeric',
    valueKinds: ['numeric'],
    seriesCount: 1,
    statusScale: null,
    standardUnitRaw: null,
    isCustom: false,
    referenceLow: null,
    referenceHigh: null,
    latestValue: 5.2,
    latestRawValue: '5.20',
    latestUnit: 'g/L',
    latestFlag: null,
    latestReferenceLow: null,
    latestReferenceHigh: null,
    latestOrdinalValue: null,
    latestCategoryValue: null,
    latestAt: '2026-03-05',
    mergeProtected: false,
    projectKey: null,
    trendRole: null,
    primaryResultType: 'quant',
    latestResultType: 'quant',
    trackCounts: { quant: 4 },
    trackSummaries: {},
    ...known,
  }
}
