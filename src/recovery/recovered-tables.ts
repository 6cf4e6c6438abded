import { SHOWN_IMAGE_FIELDS } from '@/store/image-read-journal'

/** The tables that are read from every older file, each after those that its rows belong to. */
export const LEGACY_SHARED_DB_COPY_TABLES = [
  'local_upload_assets',
  'local_materials',
  'metric_display_groups',
  'metric_display_group_anchors',
  'lab_reports',
  'observations',
  'medications',
  'daily_checkins',
  'custom_body_signals',
  'body_signal_preferences',
  'body_signal_entries',
  'user_lab_concepts',
  'user_lab_concept_observations',
  'user_lab_concept_aliases',
  'user_metric_concepts',
  'user_metric_groups',
  'user_metric_group_members',
  'user_metrics',
  'user_metric_group_series_links',
  'manual_metric_entries',
  'user_metric_sources',
  'user_metric_unit_conversions',
  'user_metric_memberships',
  'user_metric_rules',
  'user_metric_operations',
  'knowledge_project_regroup_operations',
  'medical_records',
  'medical_documents',
  'local_image_archives',
  'manual_timeline_medication_suppressions',
  'manual_timeline_records',
  'manual_timeline_medications',
  'manual_timeline_attachments',
  'report_trend_assignment_drafts',
  'report_save_outbox',
  'lab_history_repair_runs',
  'lab_history_repair_journal',
  'visit_notes',
  'visit_note_jots',
  'consult_recordings',
  'photos',
] as const

type TableRecord<Value> = Readonly<Record<string, Value | undefined>>

/** A column that names a row of another table, in some tables only where another column says so. */
export interface ParentReference {
  column: string
  table: string
  when?: { column: string; is: string }
}

const ofMetric: ParentReference = { column: 'metric_id', table: 'user_metrics' }
const ofGroup: ParentReference = { column: 'group_id', table: 'user_metric_groups' }
const ofReport: ParentReference = { column: 'source_report_id', table: 'lab_reports' }
const ofLabConcept: ParentReference = { column: 'concept_id', table: 'user_lab_concepts' }
const ofConcept: ParentReference = { column: 'concept_id', table: 'user_metric_concepts' }
const ofTimelineRecord: ParentReference = { column: 'record_id', table: 'manual_timeline_records' }

export const PARENT_REFERENCES: TableRecord<readonly ParentReference[]> = {
  observations: [ofReport],
  user_lab_concept_observations: [ofLabConcept, ofReport],
  user_lab_concept_aliases: [ofLabConcept],
  user_metric_groups: [{ column: 'primary_concept_id', table: 'user_metric_concepts' }],
  user_metric_group_members: [ofGroup, ofConcept],
  user_metric_group_series_links: [ofGroup, ofMetric],
  user_metrics: [ofConcept],
  manual_metric_entries: [ofMetric],
  user_metric_sources: [
    ofMetric,
    {
      column: 'source_id',
      table: 'user_lab_concepts',
      when: { column: 'source_kind', is: 'user_lab_concept' },
    },
  ],
  user_metric_memberships: [
    ofMetric,
    {
      column: 'source_observation_id',
      table: 'observations',
      when: { column: 'source_kind', is: 'core_observation' },
    },
    {
      column: 'source_observation_id',
      table: 'user_lab_concept_observations',
      when: { column: 'source_kind', is: 'user_concept_observation' },
    },
  ],
  manual_timeline_medications: [ofTimelineRecord],
  manual_timeline_attachments: [ofTimelineRecord],
  visit_note_jots: [{ column: 'visit_note_id', table: 'visit_notes' }],
  metric_display_group_anchors: [{ column: 'group_id', table: 'metric_display_groups' }],
}

/**
 * The columns by which a row of the record that stands for an older one is found although their ids differ. The
 * first list of which the older row has all values, and the record a row, counts.
 */
export const BUSINESS_KEYS: TableRecord<readonly (readonly string[])[]> = {
  lab_reports: [['server_id']],
  observations: [['source_report_id', 'source_report_item_id']],
  user_lab_concepts: [['server_concept_id']],
  user_lab_concept_aliases: [['server_mapping_id'], ['match_key']],
  user_metric_groups: [['primary_concept_id']],
  user_metric_group_members: [['concept_id']],
  user_metric_group_series_links: [['metric_id']],
  user_metric_sources: [['source_kind', 'source_id', 'context_key']],
  user_metric_memberships: [['source_kind', 'source_observation_id']],
  user_metric_rules: [['match_key']],
  metric_display_groups: [['view', 'default_key']],
  metric_display_group_anchors: [['group_id', 'kind', 'target']],
}

export const IMAGE_COLUMNS: TableRecord<readonly string[]> = {
  ...SHOWN_IMAGE_FIELDS,
  local_upload_assets: ['image_uri'],
  local_materials: ['image_uri'],
}

/** One row for each day, whatever its id. */
export const DAILY_KEYS: TableRecord<readonly string[]> = {
  daily_checkins: ['date'],
  body_signal_entries: ['date', 'signal_id'],
}

/** Work that an older version had under way. It is never done a second time. */
export const UNREPEATED_WORK: ReadonlySet<string> = new Set([
  'report_save_outbox',
  'report_trend_assignment_drafts',
  'lab_history_repair_runs',
  'lab_history_repair_journal',
])

const JSON_COLUMNS: ReadonlySet<string> = new Set([
  'prescribed_medications',
  'symptoms',
  'medications',
  'times',
  'weekdays',
  'dose_amounts',
  'day_doses',
  'options',
])

export const holdsJson = (column: string) => column.endsWith('_json') || JSON_COLUMNS.has(column)
