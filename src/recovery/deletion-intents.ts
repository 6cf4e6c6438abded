import { keyValue } from '@/platform/key-value'
import type { Row } from '@/recovery/row-batches'
import { cloudBackupDeletionIntentKey } from '@/store/deletion-intents'

const TABLES: Readonly<Record<string, string | undefined>> = {
  daily_checkin: 'daily_checkins',
  lab_report: 'lab_reports',
  medical_record: 'medical_records',
  medical_document: 'medical_documents',
  manual_timeline_record: 'manual_timeline_records',
  local_image_archive: 'local_image_archives',
  manual_metric_entry: 'manual_metric_entries',
  user_metric_group: 'user_metric_groups',
  metric_display_group: 'metric_display_groups',
  body_signal: 'custom_body_signals',
}

/**
 * Tells of a row whether the person deleted it and the backup has yet to hear of that. Each save of a past day is noted
 * like a deletion: of the days that a damaged record still holds, only what was noted in the new one can be gone.
 */
export async function readDeletions(userId: string, daysOnlyIn?: string) {
  const stored = JSON.parse((await keyValue.get(cloudBackupDeletionIntentKey(userId))) ?? 'null')
  const intents: unknown = stored === null ? [] : stored.intents
  // Without these, what the person deleted would come back.
  if (!Array.isArray(intents)) throw new Error('LEGACY_DELETION_STATE_INVALID')
  const deleted = new Set(
    intents
      .filter(
        (intent) =>
          !daysOnlyIn ||
          intent?.resourceType !== 'daily_checkin' ||
          intent.databaseInstanceId === daysOnlyIn,
      )
      .map((intent) => `${TABLES[intent?.resourceType]}:${intent?.resourceId}`),
  )
  return (table: string, { id, server_id: serverId, date, kind, source_id: sourceId }: Row) => {
    if (table === 'local_materials') return deleted.has(`${TABLES[String(kind)]}:${sourceId}`)
    // A day is known by its date.
    const ids = table === 'daily_checkins' ? [id, date] : [id, serverId]
    return ids.some((name) => name && deleted.has(`${table}:${name}`))
  }
}
