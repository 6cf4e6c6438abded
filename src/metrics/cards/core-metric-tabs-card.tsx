import { memo, useMemo } from 'react'
import { getIndicatorEducation } from '@/education/indicator-education'
import { formatUnit } from '@/indicators/unit-text'
import { IndicatorInfoButton } from '@/metrics/cards/indicator-info'
import type { MetricItem } from '@/metrics/metric-item'
import { buildCoreMetricTrendPresentation } from '@/trends/core-metric-presentation'
import { MultiResultTrendOverview } from '@/trends/tracks/multi-result-trend-overview'
import { trendPresentationProfile } from '@/trends/trend-presentation'

interface CoreMetricTabsCardProps {
  item: MetricItem
  /** The board or category that the card stands on. */
  categoryName: string
}

/** All results of one indicator, each kind behind a tab of its own. */
export const CoreMetricTabsCard = memo(function CoreMetricTabsCard({
  item,
  categoryName,
}: CoreMetricTabsCardProps) {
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
      description={getIndicatorEducation(item.indicator.key)?.whatItIs.text}
      headerAccessory={
        <IndicatorInfoButton indicator={item.indicator} categoryName={categoryName} />
      }
    />
  )
})
