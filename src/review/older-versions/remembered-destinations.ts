import { getLocalIndicatorByKey } from '@/indicators/indicator-search'
import type { ReportItem } from '@/results/report-item'
import { applyTrendChoice } from '@/review/destinations/trend-choice'
import { getDb } from '@/store/local-db'

/** Where the person wanted a line to go, remembered from before its report was saved. */
type ReportTrendAssignmentDraft =
  | { mode: 'automatic' }
  | {
      mode: 'existing'
      targetGroupId: string
      targetMetricId: string | null
      targetStableKey: string | null
    }
  | { mode: 'new'; newMetricName: string }
  | { mode: 'core'; indicatorKey: string }

interface DraftRow {
  itemId: string
  mode: string
  groupId: string | null
  metricId: string | null
  indicatorKey: string | null
  name: string | null
}

/** By the ids of the lines. Leaves out what says nothing that could be followed. */
async function listReportTrendAssignmentDrafts(reportId: string) {
  const db = await getDb()
  const rows = await db.all<DraftRow>(
    `SELECT report_item_id AS itemId, assignment_mode AS mode, target_group_id AS groupId,
        target_metric_id AS metricId, target_indicator_key AS indicatorKey, new_metric_name AS name
      FROM report_trend_assignment_drafts WHERE report_id = ?`,
    [reportId],
  )
  const drafts = new Map<string, ReportTrendAssignmentDraft>()
  for (const row of rows) {
    const draft = readDraft(row)
    if (draft) drafts.set(row.itemId, draft)
  }
  return drafts
}

function readDraft(row: DraftRow): ReportTrendAssignmentDraft | null {
  const { mode, groupId, metricId, indicatorKey } = row
  const name = row.name?.trim()
  if (mode === 'automatic') return { mode }
  if (mode === 'existing' && groupId) {
    return {
      mode,
      targetGroupId: groupId,
      targetMetricId: metricId,
      targetStableKey: indicatorKey,
    }
  }
  if (mode === 'new' && name) return { mode, newMetricName: name }
  return mode === 'core' && indicatorKey ? { mode, indicatorKey } : null
}

/** A built-in indicator that is gone, or has no trend any more, leaves the line as it is. */
function applyTrendAssignmentDraftToItem(
  item: ReportItem,
  draft: ReportTrendAssignmentDraft,
): ReportItem {
  if (draft.mode !== 'core') return applyTrendChoice(item, draft)
  const indicator = getLocalIndicatorByKey(draft.indicatorKey)
  return indicator ? applyTrendChoice(item, { mode: 'core', indicator }) : item
}

/**
 * The lines with the destinations that the person once chose for them. To be kept as a change of what was
 * received, not as a part of it: a save takes over nothing but changes.
 */
export async function itemsWithLocalTrendDrafts(
  reportId: string | undefined,
  items: readonly ReportItem[],
): Promise<ReportItem[]> {
  // Without them the lines can still be checked, and each choice be made anew.
  const drafts = await listReportTrendAssignmentDrafts(reportId ?? '').catch(() => null)
  return items.map((item) => {
    const draft = drafts?.get(item.id)
    return draft ? applyTrendAssignmentDraftToItem(item, draft) : item
  })
}
