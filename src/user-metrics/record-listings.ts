import { getDb } from '@/store/local-db'
import { findRow } from '@/store/row-look-up'
import type { ManualMetricEntry, UserMetricMembership } from '@/user-metrics/records'
import { METRICS, readRows } from '@/user-metrics/repository-tables'
import { requireMetric, resolveActiveMetricId } from '@/user-metrics/snapshot-queries'

/** A result or a typed-in value, as it is shown to be chosen and moved. */
export interface UserMetricRecordPreview {
  selectionKey: string
  /** Of the result's membership, or of the typed-in value. */
  id: string
  recordKind: 'lab' | 'manual'
  rawName: string
  rawValue: string | null
  rawUnit: string | null
  observedAt: string
  reportId: string | null
  sourceObservationId: string | null
  sourceKind: UserMetricMembership['sourceKind'] | ManualMetricEntry['sourceKind']
  /** The hospital. */
  sourceName: string | null
  /** The series that the record is stored in, and the one that draws it. */
  metricId: string
  currentMetricId: string
  assignmentNeedsReview: boolean
}

/** Everything that the series draw, the latest first. */
export async function listUserMetricRecordPreviews(
  metricIds: readonly string[],
): Promise<UserMetricRecordPreview[]> {
  const db = await getDb()
  const metrics = await readRows(db, METRICS)
  const asked = metricIds.map((id) => requireMetric({ metrics }, id))
  const findDrawing = (metricId: string) =>
    findRow(asked, 'id', resolveActiveMetricId({ metrics }, metricId) ?? '')
  const storedIn = metrics.map(({ id }) => id).filter(findDrawing)
  const rows = await db.all<RecordRow>(RECORDS, [JSON.stringify(storedIn)])
  return rows.map(({ rawName, needsReview, ...row }) => {
    const { id: currentMetricId, displayName } = findDrawing(row.metricId)!
    return {
      ...row,
      // A typed-in value has no name of its own.
      rawName: rawName ?? displayName,
      currentMetricId,
      assignmentNeedsReview: needsReview === 1,
    }
  })
}

interface RecordRow extends Omit<
  UserMetricRecordPreview,
  'rawName' | 'currentMetricId' | 'assignmentNeedsReview'
> {
  rawName: string | null
  needsReview: number
}

const RECORDS = `
  ${selectResults('core_observation', 'observations', 'indicator_name_zh')}
  UNION ALL
  ${selectResults('user_concept_observation', 'user_lab_concept_observations', 'raw_name')}
  UNION ALL
  SELECT 'manual:' || id, id, 'manual', NULL, result_raw, normalized_unit, observed_at, NULL, NULL,
    source_kind, hospital_name, metric_id, 0
  FROM manual_metric_entries
  WHERE metric_id IN (SELECT value FROM json_each(?1))
  ORDER BY observedAt DESC, selectionKey`

function selectResults(
  kind: UserMetricMembership['sourceKind'],
  table: string,
  nameColumn: string,
) {
  return `
    SELECT 'lab:' || membership.id AS selectionKey, membership.id, 'lab' AS recordKind,
      result.${nameColumn} AS rawName, result.raw_value AS rawValue, result.raw_unit AS rawUnit,
      result.observed_at AS observedAt, membership.source_report_id AS reportId,
      result.id AS sourceObservationId, membership.source_kind AS sourceKind,
      result.hospital_name AS sourceName, membership.metric_id AS metricId,
      membership.needs_review AS needsReview
    FROM user_metric_memberships AS membership
    JOIN ${table} AS result ON result.id = membership.source_observation_id
    WHERE membership.source_kind = '${kind}'
      AND membership.metric_id IN (SELECT value FROM json_each(?1))`
}

/** Only the results of reports. */
export async function listUserMetricMembershipPreviews(metricIds: readonly string[]) {
  const records = await listUserMetricRecordPreviews(metricIds)
  return records.filter(({ recordKind }) => recordKind === 'lab')
}

/** The trend that one result of a report is on. */
export interface ReportUserMetricAssignment extends Pick<
  UserMetricMembership,
  'metricId' | 'sourceReportItemId' | 'sourceObservationId'
> {
  membershipId: string
  /** The trend's name. */
  displayName: string
}

export async function listReportUserMetricAssignments(
  reportId: string,
): Promise<ReportUserMetricAssignment[]> {
  const db = await getDb()
  return db.all<ReportUserMetricAssignment>(
    `SELECT membership.id AS membershipId, metric.id AS metricId,
        coalesce(trend.display_name, metric.display_name) AS displayName,
        membership.source_report_item_id AS sourceReportItemId,
        membership.source_observation_id AS sourceObservationId
      FROM user_metric_memberships AS membership
      JOIN user_metrics AS metric ON metric.id = membership.metric_id AND metric.state = 'active'
      LEFT JOIN user_metric_group_members AS member ON member.concept_id = metric.concept_id
      LEFT JOIN user_metric_groups AS trend ON trend.id = member.group_id
      WHERE membership.source_report_id = ?
      ORDER BY membership.created_at, membership.rowid`,
    [reportId],
  )
}
