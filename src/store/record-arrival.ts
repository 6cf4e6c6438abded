import type { Sql } from '@/platform/database.types'
import { hasTable } from '@/store/schema/table-names'

type ArrivalCheck = (userId: string) => Promise<boolean>

/** Without backup and sync there is nothing to wait for. */
let check: ArrivalCheck = async () => true

/** To be called once at start by whoever brings the record onto a new phone. */
export function provideRecordArrival(hasArrived: ArrivalCheck) {
  check = hasArrived
}

/**
 * Whether all that the account has elsewhere is on this phone. Work that completes the record by itself waits
 * for that: on a new phone it would make rows a second time that are still on their way.
 */
export function hasWholeRecordArrived(userId: string) {
  return check(userId)
}

/** Whether only a part of the record has come, be it for seconds or since the app was closed over it. */
export async function isHalfReceived(db: Sql) {
  // A file that is just being made has none of these tables.
  if (!(await hasTable(db, 'record_sync_device'))) return false
  const received = await db.first(
    `SELECT 1 FROM record_sync_device JOIN record_sync_state USING (singleton)
      WHERE initialized = 0 AND cursor > 0`,
  )
  return received !== null
}
