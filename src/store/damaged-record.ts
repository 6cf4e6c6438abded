import { databases } from '@/platform/database'
import { isDamage } from '@/platform/database-damage'
import { keyValue } from '@/platform/key-value'
import { newId } from '@/store/ids-and-times'
import { LOCAL_DB_SCHEMA_VERSION, readSchemaVersion } from '@/store/migrations'
import { withDatabase } from '@/store/record-copies'

/** Noted of a record in which a statement has met damage, for most damaged files open like any other. */
const suspicionOf = (userId: string) => `record_suspected_v1:${userId}`
/** Noted until the person knows that their record had to be made anew. */
const noticeOf = (userId: string) => `record_made_anew_v1:${userId}`

databases.subscribeDamage((name) => {
  const [, userId] = /^tidewell_([\w-]+)\.db$/.exec(name) ?? []
  // Without the note the file is looked at when it doesn't open.
  if (userId) keyValue.set(suspicionOf(userId), 'true').catch(() => {})
})

/** What the names of an account's damaged files begin with. */
export const setAsideFilesOf = (file: string) => `${file}.damaged-`

/**
 * Opens a record. A damaged file would never open again, so it is set aside, for the recovery of older files to take
 * in what can be read of it, and a new one is made. It stays until the account is deleted.
 */
export async function openOrMakeAnew<Result>(
  file: string,
  userId: string,
  /** Closes what still holds the file. */
  letGo: () => Promise<void>,
  open: () => Promise<Result>,
): Promise<Result> {
  async function setAside() {
    if (!(await isDamaged(file))) return false
    await letGo()
    await databases.rename(file, `${setAsideFilesOf(file)}${newId()}.bak`)
    await keyValue.set(noticeOf(userId), 'true').catch(() => {})
    return true
  }
  const suspicion = suspicionOf(userId)
  if (await keyValue.get(suspicion).catch(() => null)) {
    await setAside()
    await keyValue.remove(suspicion).catch(() => {})
  }
  try {
    return await open()
  } catch (error) {
    if (!mayBeDamaged(error) || !(await setAside())) throw error
    await keyValue.remove(suspicion).catch(() => {})
    return open()
  }
}

/** Of a page that was written over, SQLite may read rows that there never were, and that break a constraint. */
const mayBeDamaged = (error: unknown) =>
  isDamage(error) || /LOCAL_DB_MIGRATION_INTEGRITY_FAILED|constraint failed/.test(String(error))

/** Asks the file itself, and by a connection of its own: what may be there again tomorrow is never set aside. */
async function isDamaged(file: string) {
  try {
    return await withDatabase(file, async (db) => {
      // A newer version of the app may have written what this one can't read.
      if ((await readSchemaVersion(db)) > LOCAL_DB_SCHEMA_VERSION) return false
      const row = await db.first<{ integrity_check: string }>('PRAGMA integrity_check(1)')
      const found = row?.integrity_check ?? 'ok'
      // Such as "unable to get the page. error code=10" of a disk that can't be read just now; 11 is damage.
      return found !== 'ok' && !/error code[ =](?!11\b)/.test(found)
    })
  } catch (error) {
    return isDamage(error)
  }
}

/** Calls back when the person has yet to hear that their record was made anew. */
export async function giveNoticeOfNewRecord(userId: string, tell: () => Promise<unknown>) {
  if (!(await keyValue.get(noticeOf(userId)))) return
  await tell()
  await keyValue.remove(noticeOf(userId))
}
