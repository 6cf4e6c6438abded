import { clearCloudBackupState } from '@/backup-sync/snapshots/deleted-account'
import { databases } from '@/platform/database'
import { isDamage } from '@/platform/database-damage'
import type { Database } from '@/platform/database.types'
import { files } from '@/platform/files'
import { keyValue } from '@/platform/key-value'
import { findFilesOfRooms, forgetPerson } from '@/shell/account-rooms'
import {
  journalCleanup,
  readCleanupJournal,
  removeFromCleanupJournal,
  type CleanupEntry,
} from '@/shell/cleanup-journal'
import { isAccountId } from '@/store/account-id'
import { readColumnTexts } from '@/store/column-texts'
import { setAsideFilesOf } from '@/store/damaged-record'
import {
  ACCOUNT_DIRECTORIES,
  pathUnderCache,
  pathUnderDocuments,
  SHARED_DIRECTORIES,
} from '@/store/image-uris'
import { clearCurrentUser, deleteLocalUserDatabase, getCurrentUserId } from '@/store/local-db'
import { withDatabase } from '@/store/record-copies'

const recordingsDirectory = 'consult-recordings'

const running = new Map<string, Promise<void>>()

/**
 * Removes everything of an account from this device. The account is journalled first, so that what an
 * interruption leaves behind goes at the next start.
 */
export function deleteLocalAccountData(account: string): Promise<void> {
  const userId = account.trim()
  const cleanup = running.get(userId) ?? cleanUp(userId).finally(() => running.delete(userId))
  running.set(userId, cleanup)
  return cleanup
}

async function cleanUp(userId: string) {
  if (!isAccountId(userId)) throw new Error('LOCAL_ACCOUNT_CLEANUP_USER_INVALID')
  const selected = getCurrentUserId()
  if (selected && selected !== userId) throw new Error('LOCAL_ACCOUNT_CLEANUP_USER_MISMATCH')
  // Work under way ends with the account: else it would go on bringing files that nobody looks for any more.
  clearCurrentUser()
  const entry = await journalCleanup({
    userId,
    consultAudioUris: [],
    imageUris: [],
    audioDiscoveryComplete: false,
  })
  try {
    // Not repeated at the next start: by then these may be another person's.
    await forgetPerson()
  } finally {
    await finish(entry)
  }
}

/** Finishes what earlier runs left; gives the number of accounts that are gone now. */
export async function resumePendingLocalAccountDataCleanup(): Promise<number> {
  if (getCurrentUserId()) return 0
  let finished = 0
  for (const entry of await readCleanupJournal()) {
    try {
      await finish(entry)
      finished += 1
    } catch {
      // Its entry stays for the next start; the others don't wait for it.
    }
  }
  return finished
}

async function finish(journalled: CleanupEntry) {
  const { userId } = journalled
  const entry = journalled.audioDiscoveryComplete ? journalled : await discoverFiles(userId)
  for (const directory of ACCOUNT_DIRECTORIES)
    await files.remove(`${files.documentDirectory}${directory}/${userId}/`)
  await deleteLocalUserDatabase(userId)
  await clearCloudBackupState(userId)
  const keys = await keyValue.keys()
  await Promise.all(keys.filter((key) => key.endsWith(`:${userId}`)).map(keyValue.remove))
  const othersUris = await readUrisOfAllRecords()
  await removeSharedFiles([...entry.consultAudioUris, ...entry.imageUris], othersUris)
  await clearCache(othersUris)
  await removeFromCleanupJournal(userId)
}

/** Journals the account's files among those of others: once its database is gone, nothing else names them. */
async function discoverFiles(userId: string): Promise<CleanupEntry> {
  const file = `tidewell_${userId}.db`
  const setAside = (await databases.list()).filter((name) => name.startsWith(setAsideFilesOf(file)))
  const uris: string[] = []
  for (const name of [file, ...setAside])
    uris.push(...(await readRecord(name, readUris)), ...(await readRecord(name, findFilesOfRooms)))
  const isRecording = (uri: string) => sharedPath(uri)?.startsWith(`${recordingsDirectory}/`)
  return journalCleanup({
    userId,
    consultAudioUris: uris.filter(isRecording),
    imageUris: uris.filter((uri) => sharedPath(uri) && !isRecording(uri)),
    audioDiscoveryComplete: true,
  })
}

async function readUrisOfAllRecords(): Promise<string[]> {
  const databaseNames = (await databases.list()).filter((name) =>
    /^tidewell(_[\w-]+)?\.db$/.test(name),
  )
  const uris: string[] = []
  for (const name of databaseNames) uris.push(...(await readRecord(name, readUris)))
  return uris
}

const encodePath = (path: string) => path.split('/').map(encodeURIComponent).join('/')

/** Removes those that no record of another account shows. */
async function removeSharedFiles(uris: string[], othersUris: string[]) {
  const paths = new Set(uris.map(sharedPath))
  for (const uri of othersUris) paths.delete(sharedPath(uri))
  for (const path of paths) {
    if (!path) continue
    const uri = files.documentDirectory + encodePath(path)
    if ((await files.info(uri))?.kind === 'file') await files.remove(uri)
  }
}

/** Photos lie there as they were taken, with nothing covered. Some of earlier versions belong to other records. */
async function clearCache(othersUris: string[]) {
  const kept = othersUris.flatMap((uri) => pathUnderCache(uri) ?? [])
  async function clear(directory: string) {
    for (const name of await files.list(files.cacheDirectory + encodePath(directory))) {
      const path = directory + name
      if (kept.includes(path)) continue
      if (kept.some((other) => other.startsWith(`${path}/`))) await clear(`${path}/`)
      else await files.remove(files.cacheDirectory + encodePath(path))
    }
  }
  await clear('')
}

/** The path of a file in a directory that all accounts share; null for whatever lies elsewhere. */
function sharedPath(uri: string): string | null {
  const path = pathUnderDocuments(uri)
  const [directory = '', ...names] = path?.split('/') ?? []
  const isRecording = directory === recordingsDirectory && names.length === 1
  return isRecording || SHARED_DIRECTORIES.has(directory) ? path : null
}

const readUris = (db: Database) => readColumnTexts(db, '%uri')

/** What a database tells of its files; nothing for one that isn't there, or too damaged to tell. */
async function readRecord(name: string, read: (db: Database) => Promise<string[]>) {
  try {
    if ((await databases.size(name)) === null) return []
    return await withDatabase(name, read)
  } catch (error) {
    // It stays damaged, and would keep all the rest of the account on the phone.
    if (isDamage(error)) return []
    throw error
  }
}
