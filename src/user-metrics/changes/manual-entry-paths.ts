import { compareTexts } from '@/indicators/collation'
import { isSameUnit } from '@/indicators/same-unit'
import { findRow, findRows } from '@/store/row-look-up'
import { oncePerSnapshot } from '@/user-metrics/metric-facts'
import { findPathsOfMovedEntries, findRecordedSteps } from '@/user-metrics/recorded-conversions'
import type {
  ManualMetricEntryRef,
  UnitConversionStep,
  UserMetric,
  UserMetricRepositorySnapshot,
} from '@/user-metrics/records'
import { unitConversionSnapshot } from '@/user-metrics/snapshot-queries'

type Snapshot = UserMetricRepositorySnapshot

/** Those that were not taken back, oldest first. */
const appliedOperations = oncePerSnapshot(({ operations }) =>
  [...findRows(operations, 'status', 'applied')].sort((a, b) =>
    compareTexts(a.createdAt, b.createdAt),
  ),
)

const pathsOfMovedEntries = oncePerSnapshot((snapshot) =>
  findPathsOfMovedEntries(appliedOperations(snapshot)),
)

/**
 * How a typed-in value, which keeps its unit, is read in the series that draws it now: through its moves,
 * and the merges since. Null when a conversion is missing.
 */
export function currentManualEntryConversionPath(
  snapshot: Snapshot,
  entry: Pick<ManualMetricEntryRef, 'id' | 'metricId'>,
  activeMetricId: string,
): UnitConversionStep[] | null {
  const merges = mergedMetricConversionPath(snapshot, entry.metricId, activeMetricId)
  return merges && [...(pathsOfMovedEntries(snapshot).get(entry.id) ?? []), ...merges]
}

function mergedMetricConversionPath(
  snapshot: Snapshot,
  storedMetricId: string,
  activeMetricId: string,
): UnitConversionStep[] | null {
  const path: UnitConversionStep[] = []
  let metric = findRow(snapshot.metrics, 'id', storedMetricId)
  while (metric?.mergedIntoId && metric.id !== activeMetricId) {
    const survivor = findRow(snapshot.metrics, 'id', metric.mergedIntoId)
    if (survivor && !isSameUnit(metric.standardUnitRaw, survivor.standardUnitRaw)) {
      const step = operationConversionForPair(snapshot, metric, survivor)
      if (!step) return null
      path.push(step)
    }
    metric = survivor
  }
  return path
}

/** The conversion that the two were last joined by, or else the one that holds for them now. */
function operationConversionForPair(snapshot: Snapshot, from: UserMetric, to: UserMetric) {
  const recorded = appliedOperations(snapshot).flatMap((operation) =>
    findRecordedSteps(operation, from.id, to.id),
  )
  return recorded.at(-1) ?? unitConversionSnapshot(snapshot, from, to)
}
