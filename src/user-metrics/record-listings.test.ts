import { beforeEach, expect, test } from 'vitest'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import {
  listReportUserMetricAssignments,
  listUserMetricMembershipPreviews,
  listUserMetricRecordPreviews,
} from '@/user-metrics/record-listings'

beforeEach(async () => {
  const db = await openNewRecord()
  await db.exec(`
    INSERT INTO user_metrics
        (id, concept_id, display_name, normalized_name, value_kind, state, merged_into_id, created_at, updated_at)
      VALUES ('c3', 'c3', '补体C3', '', 'numeric', 'active', NULL, '', ''),
        ('old', 'c3', '', '', 'numeric', 'merged', 'c3', '', ''),
        ('c4', 'c4', '补体C4', '', 'numeric', 'active', NULL, '', '');
    INSERT INTO user_metric_groups
        (id, primary_concept_id, display_name, normalized_name, created_at, updated_at)
      VALUES ('c3', 'c3', '补体', '', '', '');
    INSERT INTO user_metric_group_members
        (id, group_id, concept_id, joined_at, created_at, updated_at)
      VALUES ('c3', 'c3', 'c3', '', '', ''), ('c4', 'gone', 'c4', '', '', '');
    INSERT INTO observations (id, indicator_name_zh, observed_at, raw_value, raw_unit, hospital_name)
      VALUES ('1', 'C3', '2026-01-01', '0.9', 'g/L', '云汀医院'), ('2', 'C4', '2026-01-01', NULL, NULL, NULL);
    INSERT INTO user_lab_concept_observations
        (id, concept_id, source_report_id, report_item_id, observed_at, raw_name)
      VALUES ('1', '', '', '', '2026-01-03', '自建C3');
    INSERT INTO manual_metric_entries
        (id, metric_id, input_kind, observed_at, result_raw, normalized_unit, source_kind, created_at, updated_at)
      VALUES ('1', 'old', 'numeric', '2026-01-03', '1', 'g/L', 'manual_self', '', '');
    INSERT INTO user_metric_memberships
        (id, metric_id, source_kind, source_observation_id, source_report_id, source_report_item_id,
          origin_metric_id, assigned_by, needs_review, created_at, updated_at)
      VALUES ('b', 'c3', 'core_observation', '1', 'report', 'item-1', '', '', 1, '2', ''),
        ('a', 'old', 'user_concept_observation', '1', 'report', 'item-2', '', '', 0, '1', ''),
        ('c', 'c4', 'core_observation', '2', 'report', 'item-3', '', '', 0, '1', '');
  `)
})

test('everything that a series draws can be chosen, the latest first', async () => {
  const records = await listUserMetricRecordPreviews(['c3'])
  expect(records).toMatchObject([
    { selectionKey: 'lab:a', rawName: '自建C3', metricId: 'old', currentMetricId: 'c3' },
    { selectionKey: 'manual:1', rawName: '补体C3', rawValue: '1', rawUnit: 'g/L', reportId: null },
    {
      selectionKey: 'lab:b',
      id: 'b',
      rawName: 'C3',
      rawValue: '0.9',
      reportId: 'report',
      sourceObservationId: '1',
      sourceKind: 'core_observation',
      sourceName: '云汀医院',
      assignmentNeedsReview: true,
    },
  ])
  expect(await listUserMetricRecordPreviews(['c3', 'c4', 'c4'])).toHaveLength(4)
  expect(await listUserMetricMembershipPreviews(['c3'])).toEqual([records[0], records[2]])
  await expect(listUserMetricRecordPreviews(['old'])).rejects.toThrow('USER_METRIC_NOT_ACTIVE')
})

test('the results of a report tell which trends they are on', async () => {
  expect(await listReportUserMetricAssignments('report')).toEqual([
    {
      membershipId: 'c',
      metricId: 'c4',
      displayName: '补体C4',
      sourceReportItemId: 'item-3',
      sourceObservationId: '2',
    },
    {
      membershipId: 'b',
      metricId: 'c3',
      displayName: '补体',
      sourceReportItemId: 'item-1',
      sourceObservationId: '1',
    },
  ])
})
