import { useEffect, useMemo, useState } from 'react'
import { searchLocalCompatibleIndicators } from '@/indicators/indicator-search'
import type { ReportItem } from '@/results/report-item'
import { resolveReportCoreIndicatorTargets } from '@/user-metrics/core-indicator-targets'
import type { ReportTrendTarget } from '@/user-metrics/trend-destinations'
import {
  normalizeTrendSearchText,
  REPORT_TREND_SEARCH_DEBOUNCE_MS,
  resolveReportTrendSearchResults,
} from '@/user-metrics/trend-search'

/**
 * Searches once the person has stopped typing. Without a result to be placed there is nothing to find, nor is the
 * trend that it is in already.
 */
export function useTrendSearch(
  item: ReportItem | null,
  targets: readonly ReportTrendTarget[],
  sourceMetricIds?: readonly string[],
) {
  const [typed, setTyped] = useState('')
  const [query, setQuery] = useState('')
  useEffect(() => {
    const wait = setTimeout(() => setQuery(typed.trim()), REPORT_TREND_SEARCH_DEBOUNCE_MS)
    return () => clearTimeout(wait)
  }, [typed])

  const wanted = normalizeTrendSearchText(typed)
  const isSettled = wanted !== '' && wanted === normalizeTrendSearchText(query)
  const found = useMemo(() => {
    const coreTargets = item
      ? resolveReportCoreIndicatorTargets(item, searchLocalCompatibleIndicators(query))
      : []
    return resolveReportTrendSearchResults(query, targets, coreTargets, sourceMetricIds)
  }, [item, query, targets, sourceMetricIds])
  return {
    typed,
    setTyped,
    isSearching: wanted !== '',
    found: isSettled ? { query, ...found } : null,
  }
}
