import { memo, type ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { formatRawReferenceRangeForDisplay } from '@/indicators/reference-ranges'
import { spokenNegative } from '@/indicators/value-classification'
import type { LocalObservation } from '@/results/observation-records'
import type { ReportItem } from '@/results/report-item'
import { TrendAssignmentControl } from '@/review/destinations/trend-assignment-control'
import { notNull } from '@/review/table/printed-texts'
import { ResultSummary } from '@/review/table/result-summary'
import {
  describeBesideValue,
  isFlagged,
  readSource,
  reportItemDisplayValue,
} from '@/review/table/result-value'
import { SourceComponentMeta } from '@/review/table/source-component-meta'
import { t } from '@/ui/locale'
import { RiseInView, staggerDelay } from '@/ui/rise-in-view'
import { RowArrow } from '@/ui/row-arrow'
import { joinSpoken } from '@/ui/spoken'
import { C, L } from '@/ui/tokens'
import type { ReportTrendOptions } from '@/user-metrics/trend-destinations'

// A report may have a hundred rows. Each is drawn again only for a change of its own, so what they call must be
// the same function every time.

interface RowPlace {
  index: number
  /** It has no line below it. */
  last: boolean
  /** The person chose its trend just now. */
  trendChanged?: boolean
}

interface ItemRowProps extends RowPlace {
  item: ReportItem
  trend?: ReportTrendOptions
  disabled?: boolean
  onEdit: (item: ReportItem) => void
  onKeepRaw?: (item: ReportItem) => void
}

/** A result under review. */
export const ItemRow = memo(function ItemRow({
  item,
  trend,
  trendChanged = false,
  disabled = false,
  onEdit,
  onKeepRaw,
  ...place
}: ItemRowProps) {
  const trendName = trend?.displayName ?? item.rawName
  return (
    <Row
      {...place}
      label={describeItem(item, trendName)}
      more={[
        ...tellMore(item),
        trend?.willCreate && t('reportDetail.newTrendBadge'),
        trendChanged && t('reportDetail.trendChanged'),
      ]}
      disabled={disabled}
      onPress={() => onEdit(item)}
    >
      <ItemSummary item={item} />
      <SourceComponentMeta item={item} onKeepRaw={onKeepRaw} />
      <TrendAssignmentControl
        name={trendName}
        willCreate={trend?.willCreate}
        changed={trendChanged}
      />
    </Row>
  )
})

/** Whether the trends that saved results are on have been read. */
export type TrendStatus = 'loading' | 'ready' | 'error'

interface SavedTrend {
  trendDisplayName?: string | null
  trendStatus?: TrendStatus
  onRetryTrend: () => void
}

interface SnapshotItemDisplayRowProps extends RowPlace, SavedTrend {
  item: ReportItem
  onEdit?: (item: ReportItem) => void
  onKeepRaw?: (item: ReportItem) => void
}

/** A saved result, as it was reviewed. */
export const SnapshotItemDisplayRow = memo(function SnapshotItemDisplayRow({
  item,
  onEdit,
  onKeepRaw,
  trendDisplayName,
  trendStatus = 'ready',
  onRetryTrend,
  trendChanged = false,
  ...place
}: SnapshotItemDisplayRowProps) {
  const trend = { trendDisplayName, trendStatus, onRetryTrend }
  return (
    <Row
      {...place}
      label={describeItem(item, savedTrendName(trend))}
      more={[...tellMore(item), trendChanged && t('reportDetail.trendChanged')]}
      onPress={onEdit && (() => onEdit(item))}
    >
      <ItemSummary item={item} />
      <SourceComponentMeta item={item} onKeepRaw={onKeepRaw} />
      <SavedTrendLine {...trend} changed={trendChanged} />
    </Row>
  )
})

interface LocalObservationReviewRowProps extends RowPlace, SavedTrend {
  observation: LocalObservation
  onEdit: (observation: LocalObservation) => void
}

/** A saved result of which nothing else is left than its place on a trend. */
export const LocalObservationReviewRow = memo(function LocalObservationReviewRow({
  observation,
  onEdit,
  trendDisplayName,
  trendStatus = 'ready',
  onRetryTrend,
  trendChanged = false,
  ...place
}: LocalObservationReviewRowProps) {
  const trend = { trendDisplayName, trendStatus, onRetryTrend }
  const name = observation.indicatorNameZh
  const value = notNull(observation.rawValue) ?? '—'
  const unit = notNull(observation.rawUnit)
  return (
    <Row
      {...place}
      label={describeResult(name, value, unit, savedTrendName(trend))}
      more={[
        ...describeBesideValue(observation.rawFlag, observation.rawReferenceRange, unit),
        trendChanged && t('reportDetail.trendChanged'),
      ]}
      onPress={() => onEdit(observation)}
    >
      <ResultSummary
        name={name}
        value={value}
        unit={unit}
        reference={formatRawReferenceRangeForDisplay(observation.rawReferenceRange)}
        isFlagged={isFlagged(observation.rawFlag)}
      />
      <SavedTrendLine {...trend} changed={trendChanged} />
    </Row>
  )
})

function ItemSummary({ item }: { item: ReportItem }) {
  return (
    <ResultSummary
      name={item.rawName}
      abbreviation={notNull(item.rawAbbreviation)}
      value={reportItemDisplayValue(item)}
      unit={notNull(item.unitRaw)}
      reference={formatRawReferenceRangeForDisplay(item.referenceRangeRaw)}
      isFlagged={isFlagged(item.flagRaw)}
    />
  )
}

function SavedTrendLine({ changed, ...trend }: SavedTrend & { changed: boolean }) {
  const { trendDisplayName, trendStatus, onRetryTrend } = trend
  if (trendStatus === 'ready' && !trendDisplayName) return null
  return (
    <TrendAssignmentControl
      name={savedTrendName(trend)}
      organized={trendStatus === 'ready'}
      changed={changed}
      onRetry={trendStatus === 'error' ? onRetryTrend : undefined}
    />
  )
}

function savedTrendName({ trendStatus, trendDisplayName }: SavedTrend) {
  if (trendStatus === 'loading') return t('reportDetail.trendLoading')
  if (trendStatus === 'error') return t('reportDetail.trendLoadFailed')
  return trendDisplayName || t('reportDetail.noTrendAssignment')
}

const describeItem = (item: ReportItem, trend: string) =>
  describeResult(item.rawName, reportItemDisplayValue(item), notNull(item.unitRaw), trend)

function tellMore(item: ReportItem) {
  const source = readSource(item)
  return [
    item.componentKind === 'qual' && spokenNegative(reportItemDisplayValue(item)),
    ...describeBesideValue(item.flagRaw, item.referenceRangeRaw, notNull(item.unitRaw)),
    source?.text,
    source?.detail,
  ]
}

const describeResult = (name: string, value: string, unit: string | null, trend: string) =>
  t('reportDetail.reviewItemA11y', { name, value, unit: unit ?? '', trend })

interface RowProps extends RowPlace {
  label: string
  /** What the row shows beyond its label. */
  more: readonly (string | false | null | undefined)[]
  disabled?: boolean
  /** Without it there is nothing to press. */
  onPress?: () => void
  children: ReactNode
}

function Row({ index, last, label, more, disabled, onPress, children }: RowProps) {
  return (
    <RiseInView delay={staggerDelay(index)} style={[styles.row, last && styles.last]}>
      <Pressable
        role={onPress && 'button'}
        aria-label={label}
        aria-valuetext={joinSpoken(...more) || undefined}
        disabled={disabled || !onPress}
        onPress={onPress}
        style={[StyleSheet.absoluteFill, styles.button]}
      >
        {({ pressed }) =>
          onPress && (
            <View style={[styles.open, pressed && styles.pressed]}>
              <RowArrow color={C.inkAffordance} />
            </View>
          )
        }
      </Pressable>
      <View pointerEvents="box-none">{children}</View>
    </RiseInView>
  )
}

const OPEN_SIZE = 26

const styles = StyleSheet.create({
  row: {
    paddingVertical: L.space.sm,
    paddingLeft: L.space.lg,
    // The columns stay where they are while the rows can't be opened.
    paddingRight: L.space.sm + OPEN_SIZE + L.space.xs,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: C.line,
  },
  last: { borderBottomWidth: 0 },
  button: { alignItems: 'flex-end', justifyContent: 'center', paddingRight: L.space.sm },
  open: {
    alignItems: 'center',
    justifyContent: 'center',
    width: OPEN_SIZE,
    height: OPEN_SIZE,
    borderRadius: OPEN_SIZE / 2,
  },
  pressed: { backgroundColor: C.sageSoft },
})
