import { memo } from 'react'
import { formatUnit } from '@/indicators/unit-text'
import type { MetricEntry } from '@/metrics/all-trends/all-trends-list'
import {
  latestStatusPresentation,
  listResultTypes,
  shownResultType,
  viewResultType,
} from '@/metrics/all-trends/shown-result'
import { TrackCountSegments } from '@/metrics/all-trends/track-count-segments'
import { UserMetricRow } from '@/metrics/all-trends/user-metric-row'
import { TrendFavoriteStar } from '@/metrics/favorites/trend-favorite-star'
import { formatUniversalSummaryValue } from '@/metrics/latest-result'
import type { TrendResultType } from '@/trends/trend-records'

interface MetricCardRowProps extends Pick<
  MetricEntry,
  'item' | 'cardPosition' | 'selectionIndex' | 'showCustomTag' | 'favorite'
> {
  chosenType: TrendResultType | undefined
  onChooseType: (canonicalName: string, type: TrendResultType) => void
  onOpen: (canonicalName: string) => void
  selectionMode: boolean
  selected: boolean
  selectionDisabled: boolean
  onToggleSelection: (canonicalName: string) => void
}

/** A trend in the list of all. */
export const MetricCardRow = memo(function MetricCardRow({
  item,
  cardPosition,
  selectionIndex,
  showCustomTag,
  favorite,
  chosenType,
  onChooseType,
  onOpen,
  selectionMode,
  selected,
  selectionDisabled,
  onToggleSelection,
}: MetricCardRowProps) {
  const { canonicalName } = item
  const types = listResultTypes(item)
  const type = shownResultType(item, chosenType)
  const latest = viewResultType(item, type)
  const value = formatUniversalSummaryValue(latest)
  const { statusText, ...colours } = latestStatusPresentation(latest)
  return (
    <UserMetricRow
      {...colours}
      name={item.displayName}
      value={value}
      unit={formatUnit(latest.latestUnit) || null}
      count={latest.count}
      latestAt={latest.latestAt}
      custom={showCustomTag && item.isCustom}
      valueKind={latest.valueKind}
      statusLabel={statusText === value ? undefined : statusText}
      divider={cardPosition === 'middle' || cardPosition === 'last'}
      cardPosition={cardPosition}
      onPress={() => onOpen(canonicalName)}
      selectionMode={selectionMode}
      selected={selected}
      selectionDisabled={selectionDisabled}
      selectionIndex={selectionIndex}
      onSelect={() => onToggleSelection(canonicalName)}
      trailingAdornment={favorite && <TrendFavoriteStar selected />}
      compactTextPreview={types.length === 1 && types[0] === 'history'}
      secondaryContent={
        types.length > 1 && (
          <TrackCountSegments
            types={types}
            counts={item.trackCounts}
            selected={type}
            onSelect={(chosen) => onChooseType(canonicalName, chosen)}
          />
        )
      }
    />
  )
}, drawsTheSame)

/** The place in the list only matters when the choosing begins, which draws every row anew. */
function drawsTheSame(before: MetricCardRowProps, after: MetricCardRowProps) {
  const names = Object.keys(after) as (keyof MetricCardRowProps)[]
  return names.every((name) => name === 'selectionIndex' || Object.is(before[name], after[name]))
}
