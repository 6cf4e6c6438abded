import { databases } from '@/platform/database'
import type { Database, Sql, SqlValue } from '@/platform/database.types'
import { prepareLegacyAccount } from '@/recovery/account-recovery'
import { newId } from '@/store/ids-and-times'
import { clearCurrentUser, getDb, setCurrentUser } from '@/store/local-db'
import { LOCAL_DB_SCHEMA_VERSION, migrateSchema } from '@/store/migrations'
import { makeOlderDatabase } from '@/store/older-database.fixture'
import { provideOpeningSteps } from '@/store/opening-steps'
import { simpleOpeningSteps } from '@/store/opening-steps.fixture'
import { withDatabase } from '@/store/record-copies'
import { DAILY_SCHEMA } from '@/store/schema/daily-schema'
import { quote } from '@/store/schema/table-names'
import { DISPLAY_GROUP_SCHEMA } from '@/user-metrics/display-group-store'

export const withoutRecovery = { ...simpleOpeningSteps, displayGroupSchema: DISPLAY_GROUP_SCHEMA }

/** An account whose record is opened as the app does it. */
export function makeAccount() {
  provideOpeningSteps({ ...withoutRecovery, prepareLegacyAccount })
  const userId = `ana-${newId()}`
  return { userId, file: `tidewell_${userId}.db` }
}

/** As at a start of the app. */
export async function openRecord(userId: string) {
  clearCurrentUser()
  setCurrentUser(userId)
  return getDb()
}

/** The file of the record goes, and what lies beside it stays. */
export async function loseRecord(db: Database) {
  clearCurrentUser()
  await db.close()
  await databases.delete(db.name)
}

/** Leaves a file that a version of the app has written, the present one if no other is given. */
export async function leaveFile(
  name: string,
  fill: (db: Database) => Promise<unknown>,
  version = LOCAL_DB_SCHEMA_VERSION,
) {
  await withDatabase(name, async (db) => {
    if (version === LOCAL_DB_SCHEMA_VERSION) await migrateSchema(db, 0, false)
    else {
      await makeOlderDatabase(db, version)
      // These tables have always been as they are.
      await db.exec(DAILY_SCHEMA)
    }
    await fill(db)
  })
}

export async function add(db: Sql, table: string, row: Record<string, SqlValue>) {
  const columns = Object.keys(row)
  await db.run(
    `INSERT INTO ${quote(table)} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`,
    Object.values(row),
  )
}

export const filesOf = async (file: string) =>
  (await databases.list())
    .filter((name) => name.startsWith(file))
    .map((name) => name.slice(file.length))
