import { takeBackFlights } from '@/backup-sync/records/outgoing-changes'
import type { AccountSession } from '@/store/account-session'
import { changeRecord } from '@/store/record-change'
import { NOW, RANDOM_ID } from '@/store/schema/capture-triggers'
import { recordSyncEntityIdSql, RECORD_SYNC_TABLES } from '@/store/schema/record-sync-entities'

/**
 * The service has lost the account's rows, or dropped them, and asks each phone for its own. Nothing that was
 * agreed with it holds any more, so whole rows go out, and deletions that it knew go out again.
 */
export function resetSyncEpoch(session: AccountSession, epoch: string) {
  return changeRecord(session, async (tx) => {
    await tx.exec(`
      INSERT OR IGNORE INTO record_sync_recovery (mutation_id, body_json, reason)
        SELECT mutation_id, body_json, 'cloud_data_reset' FROM record_sync_flights;`)
    await takeBackFlights(tx, 'true')
    await tx.exec(`
      DELETE FROM record_sync_shadow;
      DELETE FROM record_sync_asset_jobs WHERE direction = 'download';
      UPDATE record_sync_state SET cursor = 0;`)
    for (const table of RECORD_SYNC_TABLES) {
      await tx.exec(`
        INSERT OR IGNORE INTO record_sync_outbox
            (entity_type, entity_id, mutation_id, operation, created_at)
          SELECT '${table}', ${recordSyncEntityIdSql(table, table)}, ${RANDOM_ID}, 'upsert', ${NOW}
          FROM ${table}`)
    }
    await tx.run('UPDATE record_sync_device SET epoch = ?, initialized = 0', [epoch])
  })
}
