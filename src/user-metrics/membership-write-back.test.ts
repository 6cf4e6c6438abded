import { beforeEach, expect, test } from 'vitest'
import type { Database } from '@/platform/database.types'
import type { ReportItem } from '@/results/report-item'
import { createReportReviewSnapshot, parseReportReviewSnapshot } from '@/results/review-snapshot'
import { newId } from '@/store/ids-and-times'
import { clearCurrentUser, getDb, setCurrentUser } from '@/store/local-db'
import { provideOpeningSteps } from '@/store/opening-steps'
import { simpleOpeningSteps } from '@/store/opening-steps.fixture'
import { syncLocalReportMembershipsInTransaction } from '@/user-metrics/membership-write-back'
import type { UserMetricMembership } from '@/user-metrics/records'

let db: Database

beforeEach(async () => {
  provideOpeningSteps(simpleOpeningSteps)
  clearCurrentUser()
  setCurrentUser(`ana-${newId()}`)
  db = await getDb()
  await db.exec(`
    INSERT INTO user_metric_groups (id, primary_concept_id, display_name, normalized_name,
        knowledge_project_key, created_at, updated_at)
      VALUES ('trend', 'concept', '', '', 'anti_dsdna', '', '');
    INSERT INTO user_metric_group_series_links (id, group_id, metric_id, anchor_metric_id,
        created_at, updated_at)
      VALUES ('link', 'trend', 'linked', 'linked', '', '')`)
})

const line = (id: string): ReportItem => ({
  id,
  reportId: 'report',
  rawName: id,
  verificationStatus: 'verified',
  trendAssignmentMode: 'new',
  trendNewMetricName: '新趋势',
})

async function addReport(state = 'saved') {
  const items = [line('a'), line('b')]
  await db.run(
    "INSERT INTO lab_reports (id, server_id, review_snapshot_json) VALUES ('1', 'report', ?)",
    [JSON.stringify(createReportReviewSnapshot('report', items))],
  )
  await db.run(
    `INSERT INTO local_materials (kind, source_id, original_json, draft_json, local_revision,
        committed_revision, state, created_at, updated_at)
      VALUES ('lab_report', 'report', '', ?, 5, 4, ?, '', '')`,
    [JSON.stringify({ report: { id: 'report' }, items }), state],
  )
}

const moved = (lineId: string, metricId: string, sourceReportId: string | null = 'report') =>
  ({ metricId, sourceReportId, sourceReportItemId: lineId }) as UserMetricMembership

const writeBack = (...memberships: UserMetricMembership[]) =>
  db.transaction((tx) => syncLocalReportMembershipsInTransaction(tx, memberships))

async function readLines() {
  const report = await db.first<{ review_snapshot_json: string }>('SELECT * FROM lab_reports')
  const material = await db.first<{
    draft_json: string
    local_revision: number
    committed_revision: number
  }>('SELECT * FROM local_materials')
  return {
    saved: parseReportReviewSnapshot(report!.review_snapshot_json)!.items,
    draft: JSON.parse(material!.draft_json).items,
    revisions: [material!.local_revision, material!.committed_revision],
  }
}

test('the lines of moved results name their trend, as saved and in the draft', async () => {
  await addReport()
  await writeBack(moved('a', 'without link'), moved('a', 'linked'), moved('b', 'linked', null))
  const target = {
    trendAssignmentMode: 'existing',
    trendTargetMetricId: 'linked',
    trendTargetGroupId: 'trend',
    trendTargetStableKey: 'project:anti_dsdna',
    trendNewMetricName: null,
  }
  const { saved, draft, revisions } = await readLines()
  expect(saved).toMatchObject([{ id: 'a', ...target }, line('b')])
  expect(draft).toEqual([{ ...line('a'), ...target }, line('b')])
  expect(revisions).toEqual([6, 5])

  await writeBack(moved('a', 'linked'))
  expect((await readLines()).revisions).toEqual([6, 5])
  await writeBack(moved('a', 'without link'))
  expect((await readLines()).saved[0]).toMatchObject({
    trendTargetMetricId: 'without link',
    trendTargetGroupId: null,
    trendTargetStableKey: null,
  })
})

test('nothing is moved in a report that is being deleted', async () => {
  await addReport('deleted')
  const before = await readLines()
  await expect(writeBack(moved('a', 'linked'))).rejects.toThrow('LOCAL_MATERIAL_DELETED')
  expect(await readLines()).toEqual(before)
})
