import { deleteDatabaseAsync, openDatabaseAsync, type SQLiteDatabase } from 'expo-sqlite'
import { appWindow } from '@/platform/app-window'
import { passOverDamage } from '@/platform/database-damage'
import { ExpoConnection } from '@/platform/database-expo'
import { type Driver, JOURNAL_ENDINGS, makeDatabases } from '@/platform/database-opening'
import { digest } from '@/platform/digest'

// The binding keeps its files in slots, takes every file of its directory for one, makes six by itself
// and can't make more later. A database needs two: one is its log's.
const SPARE_SLOTS = 32

const FILES = 'expo-sqlite'
// The binding takes no names of more than 64 characters and tells neither which there are nor whether a
// file exists. So the names are files here. Each holds what its database is called; an empty one is called by the
// digest of its name.
const NAMES = 'database-names'

const digestOf = async (name: string) => (await digest.sha256(name)).slice(0, 40)

async function fileOf(name: string): Promise<string | null> {
  if (!(await listNames(NAMES)).includes(name)) return null
  const entry = await (await openDirectory(NAMES)).getFileHandle(name)
  return (await (await entry.getFile()).text()) || digestOf(name)
}

async function enterName(name: string, file: string) {
  const entry = await (await openDirectory(NAMES)).getFileHandle(name, { create: true })
  const writable = await entry.createWritable()
  await writable.write(file)
  await writable.close()
}

async function openDirectory(name: string) {
  const root = await navigator.storage.getDirectory()
  return root.getDirectoryHandle(name, { create: true })
}

async function listNames(directory: string): Promise<string[]> {
  const names: string[] = []
  for await (const name of (await openDirectory(directory)).keys()) names.push(name)
  return names
}

async function makeSlots() {
  const slots = await openDirectory(FILES)
  const wanted = SPARE_SLOTS + 2 * (await listNames(NAMES)).length
  const missing = wanted - (await listNames(FILES)).length
  await Promise.all(
    Array.from({ length: missing }, () =>
      slots.getFileHandle(crypto.randomUUID(), { create: true }),
    ),
  )
}

let possession: Promise<void> | null = null

/** The files belong to the window that has the app. Any other waits here, and opens nothing. */
function possessFiles(): Promise<void> {
  possession ??= appWindow
    .take()
    .then(makeSlots)
    .catch((error) => {
      possession = null
      throw error
    })
  return possession
}

/** Calls the binding, which takes hold of all files at its first call. */
async function withFiles<Result>(call: () => Promise<Result>): Promise<Result> {
  await possessFiles()
  for (let attempt = 1; ; attempt++) {
    try {
      return await call()
    } catch (error) {
      if (!/access handle/i.test(String(error))) throw error
      // The window that had them has gone, but its files take a moment longer.
      if (attempt === 15) throw new Error('DATABASE_OPEN_ELSEWHERE', { cause: error })
      await new Promise((resolve) => setTimeout(resolve, 100))
    }
  }
}

async function openFile(file: string): Promise<SQLiteDatabase> {
  const database = await withFiles(() => openDatabaseAsync(file))
  // Only a connection that has the file to itself can keep a write-ahead log here, which makes a small
  // commit several times faster. It has, and opened twice a file still has one connection.
  await database.execAsync('PRAGMA locking_mode = EXCLUSIVE')
  return database
}

export const driver: Driver<ExpoConnection> = {
  async open(name) {
    const known = await fileOf(name)
    // The digest may still be what a renamed database is called.
    const file = known ?? (await digestOf(`${name} ${crypto.randomUUID()}`))
    const database = await openFile(file)
    // Refused in a transaction, and a file whose size is asked for may be in one.
    await database.execAsync('PRAGMA synchronous = FULL').catch(passOverDamage)
    if (!known) await enterName(name, file)
    return new ExpoConnection(database)
  },
  copy: (source, target) => source.copyInto(target),
  copyToMemory: (source, change) => source.copyToMemory(change),
  async delete(name) {
    const file = await fileOf(name)
    if (!file) return
    for (const ending of ['', ...JOURNAL_ENDINGS]) {
      await withFiles(() => deleteDatabaseAsync(file + ending))
    }
    await (await openDirectory(NAMES)).removeEntry(name)
  },
  async rename(name, to) {
    const file = await fileOf(name)
    if (!file) return
    await enterName(to, file)
    await (await openDirectory(NAMES)).removeEntry(name)
  },
  list: () => listNames(NAMES),
  async size(name) {
    const file = await fileOf(name)
    if (!file) return null
    const database = await openFile(file)
    try {
      // The binding doesn't tell how long the log is. It holds pages that are counted here once.
      const size = await database.getFirstAsync<{ bytes: number }>(
        'SELECT page_count * page_size AS bytes FROM pragma_page_count, pragma_page_size',
      )
      return size!.bytes
    } finally {
      await database.closeAsync()
    }
  },
}

export const databases = makeDatabases(driver, __DEV__ ? 5000 : null)
