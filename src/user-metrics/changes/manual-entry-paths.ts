import { compareTexts } from '@/indicators/collation'
import { findRow, findRows } from '@/store/row-look-up'
import { oncePerSnapshot } from '@/user-metrics/metric-facts'
import { createManualEntryPaths } from '@/user-metrics/recorded-conversions'
import type {
  ManualMetricEntryRef,
  UnitConversionStep,
  UserMetricRepositorySnapshot,
} from '@/user-metrics/records'
import { unitConversionSnapshot } from '@/user-metrics/snapshot-queries'

const pathFinder = oncePerSnapshot((snapshot) => {
  const findSeries = (id: string) => findRow(snapshot.metrics, 'id', id)
  const applied = findRows(snapshot.operations, 'status', 'applied')
  return createManualEntryPaths(
    [...applied].sort((a, b) => compareTexts(a.createdAt, b.createdAt)),
    findSeries,
    (fromId, toId) => unitConversionSnapshot(snapshot, findSeries(fromId)!, findSeries(toId)!),
  )
})

/** How a typed-in value is read in the series that draws it now. Null when a conversion is missing. */
export function currentManualEntryConversionPath(
  snapshot: UserMetricRepositorySnapshot,
  entry: Pick<ManualMetricEntryRef, 'id' | 'metricId'>,
  activeMetricId: string,
): UnitConversionStep[] | null {
  return pathFinder(snapshot)(entry.id, entry.metricId, activeMetricId)
}
