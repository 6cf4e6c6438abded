import type { Sql } from '@/platform/database.types'
import type { ReportItem } from '@/results/report-item'
import { mutateLocalReportItemsInTransaction } from '@/results/saved-report-lines'
import type { UserMetricMembership } from '@/user-metrics/records'

/** Writes down in the reports to which trends their lines were moved, so that a later save leaves them there. */
export async function syncLocalReportMembershipsInTransaction(
  tx: Sql,
  memberships: readonly UserMetricMembership[],
) {
  const targets = new Map<string, Partial<ReportItem>>()
  const reports = new Map<string, Map<string, (line: ReportItem) => ReportItem>>()
  for (const { metricId, sourceReportId, sourceReportItemId } of memberships) {
    if (!sourceReportId || !sourceReportItemId) continue
    const target = targets.get(metricId) ?? (await describeTarget(tx, metricId))
    targets.set(metricId, target)
    const updaters = reports.get(sourceReportId) ?? new Map()
    reports.set(sourceReportId, updaters)
    updaters.set(sourceReportItemId, (line: ReportItem) => ({ ...line, ...target }))
  }
  for (const [reportServerId, updaters] of reports) {
    await mutateLocalReportItemsInTransaction(tx, reportServerId, updaters)
  }
}

async function describeTarget(tx: Sql, metricId: string): Promise<Partial<ReportItem>> {
  const trend = await tx.first<{ groupId: string; projectKey: string | null }>(
    `SELECT link.group_id AS groupId, trend.knowledge_project_key AS projectKey
      FROM user_metric_group_series_links AS link
      LEFT JOIN user_metric_groups AS trend ON trend.id = link.group_id
      WHERE link.metric_id = ?`,
    [metricId],
  )
  return {
    trendAssignmentMode: 'existing',
    trendTargetMetricId: metricId,
    trendTargetGroupId: trend?.groupId ?? null,
    trendTargetStableKey: trend?.projectKey ? `project:${trend.projectKey}` : null,
    trendNewMetricName: null,
  }
}
