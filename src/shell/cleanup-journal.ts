import { keyValue } from '@/platform/key-value'
import { isAccountId } from '@/store/account-id'
import { createQueue } from '@/store/write-queue'

export const PENDING_LOCAL_ACCOUNT_CLEANUP_KEY = 'pending_local_account_cleanup_v1'

/** An account whose data is being removed from this device, until all of it is gone. */
export interface CleanupEntry {
  userId: string
  /** Files in directories that all accounts share; its database, which named them, may be gone already. */
  consultAudioUris: string[]
  imageUris: string[]
  /** The database has been read for both lists. */
  audioDiscoveryComplete: boolean
}

const texts = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((each) => typeof each === 'string') : []

function merge(one: CleanupEntry, other: CleanupEntry): CleanupEntry {
  return {
    userId: one.userId,
    consultAudioUris: [...new Set([...one.consultAudioUris, ...other.consultAudioUris])],
    imageUris: [...new Set([...one.imageUris, ...other.imageUris])],
    audioDiscoveryComplete: one.audioDiscoveryComplete || other.audioDiscoveryComplete,
  }
}

export async function readCleanupJournal(): Promise<CleanupEntry[]> {
  let stored: unknown = null
  try {
    stored = JSON.parse((await keyValue.get(PENDING_LOCAL_ACCOUNT_CLEANUP_KEY)) ?? '[]')
  } catch {
    // Unreadable, it names no account that could be cleaned up.
  }
  const byAccount = new Map<string, CleanupEntry>()
  for (const value of Array.isArray(stored) ? stored : []) {
    const userId = typeof value?.userId === 'string' ? value.userId.trim() : null
    if (!isAccountId(userId)) continue
    const entry: CleanupEntry = {
      userId,
      consultAudioUris: texts(value.consultAudioUris),
      imageUris: texts(value.imageUris),
      // Earlier versions looked for recordings only.
      audioDiscoveryComplete:
        value.audioDiscoveryComplete === true && Array.isArray(value.imageUris),
    }
    const known = byAccount.get(userId)
    byAccount.set(userId, known ? merge(known, entry) : entry)
  }
  return [...byAccount.values()]
}

/** Changes take turns: an entry that one of them wrote over would leave its account's data here for good. */
const inTurn = createQueue()

/** Adds to the account's entry, or makes one; gives the whole entry. */
export function journalCleanup(addition: CleanupEntry): Promise<CleanupEntry> {
  return inTurn(async () => {
    const entries = await readCleanupJournal()
    const known = entries.find(({ userId }) => userId === addition.userId)
    const entry = known ? merge(known, addition) : addition
    // On a full disk the clean-up must go on without: it alone makes the room that is missing.
    await write([...entries.filter((each) => each !== known), entry]).catch(() => {})
    return entry
  })
}

export function removeFromCleanupJournal(userId: string) {
  return inTurn(async () =>
    write((await readCleanupJournal()).filter((entry) => entry.userId !== userId)),
  )
}

async function write(entries: CleanupEntry[]) {
  if (entries.length === 0) await keyValue.remove(PENDING_LOCAL_ACCOUNT_CLEANUP_KEY)
  else await keyValue.set(PENDING_LOCAL_ACCOUNT_CLEANUP_KEY, JSON.stringify(entries))
}
