import type { Database, Sql } from '@/platform/database.types'
import {
  backfillPrivateObservationReferenceRanges,
  backfillStableIndicatorKeys,
  backfillUserMetricConcepts,
  backfillUserMetricGroups,
} from '@/store/backfills'
import { isDone, markDone } from '@/store/done-marks'
import { todayISO } from '@/store/ids-and-times'
import { openingSteps } from '@/store/opening-steps'
import { isHalfReceived } from '@/store/record-arrival'
import { withoutCapture } from '@/store/schema/capture-triggers'
import { DAILY_SCHEMA, upgradeDailySchema } from '@/store/schema/daily-schema'
import { installIndicatorKeys } from '@/store/schema/indicator-key-schema'
import { LAB_REPAIR_SCHEMA, upgradeLabRepairSchema } from '@/store/schema/lab-repair-schema'
import { LAB_REPORT_SERVER_ID_INDEX, LAB_SCHEMA, upgradeLabSchema } from '@/store/schema/lab-schema'
import {
  LOCAL_MATERIAL_SCHEMA,
  upgradeLocalMaterialSchema,
} from '@/store/schema/local-material-schema'
import { MIGRATION_META_SCHEMA } from '@/store/schema/migration-meta-schema'
import { installRecordSyncSchema } from '@/store/schema/record-sync-schema'
import { hasTable } from '@/store/schema/table-names'
import { TIMELINE_SCHEMA, upgradeTimelineSchema } from '@/store/schema/timeline-schema'
import { USER_METRICS_SCHEMA, upgradeUserMetricsSchema } from '@/store/schema/user-metrics-schema'

/** The version of the tables on the phone; a backup numbers its own form apart from it. */
export const LOCAL_DB_SCHEMA_VERSION = 18

/** The file's version; 0 also for one that was made before versions were noted, or that is new. */
export async function readSchemaVersion(db: Sql) {
  const row = await db.first<{ user_version: number }>('PRAGMA user_version')
  return Math.max(0, row?.user_version ?? 0)
}

export async function hasTables(db: Sql) {
  const table = await db.first(
    "SELECT 1 FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite~_%' ESCAPE '~'",
  )
  return table !== null
}

/**
 * Brings a file of any earlier version to the present one. Whatever names no version runs at every open
 * and finds nothing to do. All of it is one transaction: an app that is ended in the middle finds the
 * file as it was.
 */
export async function migrateSchema(db: Database, version: number, isAccountFile: boolean) {
  await db.transaction(async (tx) => {
    await installTables(tx)
    if (version < 12) {
      await installIndicatorKeys(tx)
      await backfillStableIndicatorKeys(tx)
    }
    await markHandMadeMetrics(tx)
    await backfillUserMetricConcepts(tx)
    // A trend that is still on its way would lose its members. Sync sees to them once all are there.
    if (!(await isHalfReceived(tx))) await backfillUserMetricGroups(tx)
    await startStockCounts(tx)
    await backfillPrivateObservationReferenceRanges(tx)
    await openingSteps().correctMisreadRanges(tx)
    await removeDuplicateReports(tx)
    if (version < 2) await turnConsultationsIntoVisitNotes(tx)
    // Copies every column that the steps above have added.
    if (isAccountFile) await installRecordSyncSchema(tx)
    if (version < LOCAL_DB_SCHEMA_VERSION) await stampVersion(tx)
    await retireMetricOutbox(tx)
  })
}

async function installTables(tx: Sql) {
  await tx.exec(MIGRATION_META_SCHEMA)
  await tx.exec(LAB_SCHEMA)
  await tx.exec(USER_METRICS_SCHEMA)
  await tx.exec(DAILY_SCHEMA)
  await tx.exec(TIMELINE_SCHEMA)
  await tx.exec(LAB_REPAIR_SCHEMA)
  await tx.exec(LOCAL_MATERIAL_SCHEMA)
  await tx.exec(openingSteps().displayGroupSchema)
  await upgradeLabSchema(tx)
  await upgradeUserMetricsSchema(tx)
  await upgradeDailySchema(tx)
  await upgradeTimelineSchema(tx)
  await upgradeLabRepairSchema(tx)
  await upgradeLocalMaterialSchema(tx)
  await tx.exec('DROP TABLE IF EXISTS pins')
}

/** Earlier versions noted metrics that people made by hand as if a report had brought them. */
async function markHandMadeMetrics(tx: Sql) {
  await tx.exec(`
    UPDATE user_metrics SET origin_kind = 'manual'
    WHERE origin_kind = 'lab' AND substr(id, 1, 7) = 'metric-'
      AND id NOT IN (SELECT metric_id FROM user_metric_memberships)
      AND id NOT IN (SELECT metric_id FROM user_metric_sources)`)
}

async function startStockCounts(tx: Sql) {
  await tx.run(
    "UPDATE medications SET stock_as_of_date = ? WHERE coalesce(stock_as_of_date, '') = ''",
    [todayISO()],
  )
}

const DUPLICATE_REPORTS = `
  SELECT id FROM (
    SELECT rowid AS id, row_number() OVER (
      PARTITION BY server_id
      ORDER BY coalesce(image_uri, '') = '', created_at DESC, rowid DESC
    ) AS place
    FROM lab_reports
    WHERE server_id IS NOT NULL
  )
  WHERE place > 1`

/** Keeps one report of each server id: one with a photo before one without, then the latest. */
async function removeDuplicateReports(tx: Sql) {
  await tx.exec("UPDATE lab_reports SET server_id = NULL WHERE server_id = ''")
  // Where there is nothing to do, nothing may be written: a record opens on a full disk, too.
  if (await tx.first(DUPLICATE_REPORTS)) {
    const remove = () => tx.exec(`DELETE FROM lab_reports WHERE rowid IN (${DUPLICATE_REPORTS})`)
    // The duplicates share their id in sync, so a captured deletion would remove the report everywhere.
    const hasCapture = await hasTable(tx, 'record_sync_runtime')
    await (hasCapture ? withoutCapture(tx, remove) : remove())
  }
  await tx.exec(LAB_REPORT_SERVER_ID_INDEX)
}

/** Version 2 replaced recordings of consultations by notes of visits. */
async function turnConsultationsIntoVisitNotes(tx: Sql) {
  // All that counts as blank around a text, the wide space of Chinese text included.
  const blanks = "' ' || char(9, 10, 11, 12, 13, 160, 12288, 65279)"
  const created = `CASE trim(created_at, ${blanks}) WHEN '' THEN recorded_at ELSE created_at END`
  const updated = `CASE trim(updated_at, ${blanks}) WHEN '' THEN recorded_at ELSE updated_at END`
  await tx.exec(`
    INSERT INTO visit_notes
        (id, hospital_name, department_name, visited_at, preferred_mode, created_at, updated_at)
      SELECT 'legacy-consult-' || id, hospital_name, department_name, recorded_at, 'normal',
        ${created}, ${updated}
      FROM consult_recordings
      WHERE trim(transcript, ${blanks}) <> ''
      ON CONFLICT DO NOTHING;
    INSERT INTO visit_note_jots
        (id, visit_note_id, content, source, is_polished, position, created_at, updated_at)
      SELECT 'legacy-consult-jot-' || id, 'legacy-consult-' || id, transcript, 'legacy', 0, 0,
        ${created}, ${updated}
      FROM consult_recordings
      WHERE trim(transcript, ${blanks}) <> ''
      ON CONFLICT DO NOTHING;
  `)
}

async function stampVersion(tx: Sql) {
  const row = await tx.first<{ integrity_check: string }>('PRAGMA integrity_check')
  if (row?.integrity_check !== 'ok') throw new Error('LOCAL_DB_MIGRATION_INTEGRITY_FAILED')
  await tx.exec(`PRAGMA user_version = ${LOCAL_DB_SCHEMA_VERSION}`)
}

/** Record sync took the place of an outbox that metrics had of their own. */
async function retireMetricOutbox(tx: Sql) {
  const marker = 'user_metric_sync_outbox_retired_v1'
  if (await isDone(tx, marker)) return
  if (await hasTable(tx, 'user_metric_sync_outbox')) {
    await tx.exec('DELETE FROM user_metric_sync_outbox')
  }
  await markDone(tx, marker)
}
