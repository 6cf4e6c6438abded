import type { AccountSession } from '@/store/account-session'
import { changeRecord } from '@/store/record-change'

/** SQLite doesn't notice when a text is damaged, and one that is no JSON any more would end every pass. */
export const meetsDamagedNote = (error: unknown) =>
  error instanceof SyntaxError || String(error).includes('malformed JSON')

/**
 * Forgets what can't be read of the notes that sync keeps beside the rows. The rows themselves, and the service, tell
 * all of it once more.
 */
export function forgetDamagedNotes(session: AccountSession) {
  return changeRecord(session, (tx) =>
    tx.exec(`
      UPDATE record_sync_outbox
        SET base_json = iif(json_valid(base_json), base_json, NULL),
          capture_json = iif(json_valid(capture_json), capture_json, NULL)
        WHERE NOT json_valid(base_json) OR NOT json_valid(capture_json);
      DELETE FROM record_sync_flights WHERE NOT json_valid(body_json);
      DELETE FROM record_sync_shadow WHERE NOT json_valid(payload_json);
      DELETE FROM record_sync_asset_jobs WHERE NOT json_valid(payload_json)`),
  )
}
