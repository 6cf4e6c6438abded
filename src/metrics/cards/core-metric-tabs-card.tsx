import { memo, useMemo } from 'react'
import { formatUnit } from '@/metrics/cards/card-texts'
import type { MetricItem } from '@/metrics/metric-item'
import { buildCoreMetricTrendPresentation } from '@/trends/core-metric-presentation'
import { MultiResultTrendOverview } from '@/trends/tracks/multi-result-trend-overview'
import { trendPresentationProfile } from '@/trends/trend-presentation'

/** All results of one indicator, each kind behind a tab of its own. */
export const CoreMetricTabsCard = memo(function CoreMetricTabsCard({ item }: { item: MetricItem }) {
  const presentation = useMemo(() => {
    const { indicator, observations } = item
    const canonicalUnit = formatUnit(indicator.canonicalUnit) || null
    return buildCoreMetricTrendPresentation({
      indicator: { ...indicator, canonicalUnit },
      observations,
    })
  }, [item])
  return (
    <MultiResultTrendOverview
      {...presentation}
      title={item.indicator.displayNameZh}
      trendRole={trendPresentationProfile(item.indicator.projectKey)?.trendRole}
      displayMode="tabs"
    />
  )
})
