import type {
  ManualMetricEntryRef,
  UserMetric,
  UserMetricMembership,
  UserMetricRepositorySnapshot,
} from '@/user-metrics/records'
import { requireMetric, resolveActiveMetricId } from '@/user-metrics/snapshot-queries'

type Snapshot = UserMetricRepositorySnapshot

/** Results and typed-in values that the person has ticked, to move them. */
export interface ChosenRecords {
  membershipIds: readonly string[]
  manualEntryIds: readonly string[]
}

export function findChosenRecords(
  { memberships, manualEntries }: Snapshot,
  { membershipIds, manualEntryIds }: ChosenRecords,
): { memberships: UserMetricMembership[]; manualEntries: ManualMetricEntryRef[] } {
  return {
    memberships: requireRows(memberships, membershipIds, 'USER_METRIC_MEMBERSHIP_NOT_FOUND'),
    manualEntries: requireRows(manualEntries, manualEntryIds, 'MANUAL_METRIC_ENTRY_NOT_FOUND'),
  }
}

function requireRows<Row extends { id: string }>(
  rows: readonly Row[],
  ids: readonly string[],
  code: string,
): Row[] {
  const wanted = new Set(ids)
  // Not by a look-up: a report that is saved moves its results one by one, each time in another list.
  const found = new Map(rows.filter(({ id }) => wanted.has(id)).map((row) => [row.id, row]))
  if (found.size < wanted.size) throw new Error(code)
  return [...wanted].map((id) => found.get(id)!)
}

/** The series that shows a record now. */
export function findDrawnIn(snapshot: Snapshot, record: { metricId: string }): UserMetric {
  const id = resolveActiveMetricId(snapshot, record.metricId)
  if (!id) throw new Error('USER_METRIC_RECORD_STALE')
  return requireMetric(snapshot, id)
}

/** Fails when one of the records has left the series in which the person saw it. */
export function assertDrawnIn(
  snapshot: Snapshot,
  records: readonly { metricId: string }[],
  metricIds: readonly string[],
) {
  if (!records.every((record) => metricIds.includes(findDrawnIn(snapshot, record).id))) {
    throw new Error('USER_METRIC_RECORD_STALE')
  }
}
