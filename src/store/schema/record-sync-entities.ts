/** The tables that sync carries, each with the columns that name its rows on every phone of the account. */
export const RECORD_SYNC_KEY_COLUMNS = {
  record_sync_preferences: ['preference_key'],
  local_upload_assets: ['id'],
  local_materials: ['kind', 'source_id'],
  metric_display_groups: ['id'],
  metric_display_group_anchors: ['id'],
  lab_reports: ['server_id'],
  observations: ['id'],
  medications: ['id'],
  daily_checkins: ['date'],
  custom_body_signals: ['id'],
  body_signal_preferences: ['signal_id'],
  body_signal_entries: ['date', 'signal_id'],
  user_lab_concepts: ['id'],
  user_lab_concept_observations: ['id'],
  user_lab_concept_aliases: ['id'],
  user_metric_concepts: ['id'],
  user_metric_groups: ['id'],
  user_metric_group_members: ['id'],
  user_metrics: ['id'],
  user_metric_group_series_links: ['id'],
  manual_metric_entries: ['id'],
  user_metric_sources: ['id'],
  user_metric_memberships: ['id'],
  user_metric_rules: ['id'],
  user_metric_operations: ['id'],
  knowledge_project_regroup_operations: ['id'],
  medical_records: ['id'],
  medical_documents: ['id'],
  manual_timeline_records: ['id'],
  manual_timeline_medications: ['id'],
  manual_timeline_attachments: ['id'],
  local_image_archives: ['id'],
} as const satisfies Record<string, readonly string[]>

/**
 * Rows whose id says what they are about, such as a day: written anew after a deletion they are the same row
 * again. Any other row stays deleted.
 */
export const RETURNING_TABLES: readonly string[] = [
  'record_sync_preferences',
  'daily_checkins',
  'body_signal_preferences',
  'body_signal_entries',
  'user_metric_groups',
]

export type RecordSyncTable = keyof typeof RECORD_SYNC_KEY_COLUMNS

export function isSyncedTable(name: string): name is RecordSyncTable {
  return Object.hasOwn(RECORD_SYNC_KEY_COLUMNS, name)
}

export const RECORD_SYNC_TABLES = Object.keys(RECORD_SYNC_KEY_COLUMNS) as RecordSyncTable[]

export function recordSyncEntityId(
  table: RecordSyncTable,
  row: Readonly<Record<string, unknown>>,
): string {
  // A report is known by the service's id on other phones, and by its own until the service has one.
  if (table === 'lab_reports') return String(row.server_id || row.id || '')
  return RECORD_SYNC_KEY_COLUMNS[table].map((column) => String(row[column] ?? '')).join(':')
}

/** The same id as an SQL expression over the row `NEW`, `OLD` or a table's alias. */
export function recordSyncEntityIdSql(table: RecordSyncTable, row: string): string {
  if (table === 'lab_reports') return `coalesce(nullif(${row}.server_id, ''), ${row}.id)`
  return RECORD_SYNC_KEY_COLUMNS[table].map((column) => `${row}.${column}`).join(" || ':' || ")
}
