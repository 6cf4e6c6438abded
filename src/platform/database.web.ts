import { deleteDatabaseAsync, openDatabaseAsync, type SQLiteDatabase } from 'expo-sqlite'
import { ExpoConnection } from '@/platform/database-expo'
import { type Driver, JOURNAL_ENDINGS, makeDatabases } from '@/platform/database-opening'

// The binding keeps its files in slots, takes every file of its directory for one, makes six by itself
// and can't make more later. A database needs two: one is its journal's.
const SLOTS = 64

const FILES = 'expo-sqlite'
// The binding tells neither the names nor whether a file exists, so each name is a file here.
const NAMES = 'database-names'

async function openDirectory(name: string) {
  const root = await navigator.storage.getDirectory()
  return root.getDirectoryHandle(name, { create: true })
}

async function listNames(directory: string): Promise<string[]> {
  const names: string[] = []
  for await (const name of (await openDirectory(directory)).keys()) names.push(name)
  return names
}

let possession: Promise<void> | null = null

/** The files belong to one window at a time: the first that asks, until it goes. */
function possessFiles(): Promise<void> {
  possession ??= takePossession().catch((error) => {
    possession = null
    throw error
  })
  return possession
}

async function takePossession() {
  await new Promise<void>((resolve, reject) => {
    navigator.locks
      // The page before a reload may take a moment to go.
      .request('databases', { signal: AbortSignal.timeout(1500) }, () => {
        resolve()
        return new Promise(() => {})
      })
      .catch(() => reject(new Error('DATABASE_OPEN_ELSEWHERE')))
  })
  const slots = await openDirectory(FILES)
  const missing = SLOTS - (await listNames(FILES)).length
  await Promise.all(
    Array.from({ length: missing }, () =>
      slots.getFileHandle(crypto.randomUUID(), { create: true }),
    ),
  )
}

async function openFile(name: string): Promise<SQLiteDatabase> {
  await possessFiles()
  for (let attempt = 1; ; attempt++) {
    try {
      return await openDatabaseAsync(name)
    } catch (error) {
      // Of a window that has just gone, or of another program of this address.
      if (!/access handle/i.test(String(error))) throw error
      if (attempt === 15) throw new Error('DATABASE_OPEN_ELSEWHERE', { cause: error })
      await new Promise((resolve) => setTimeout(resolve, 100))
    }
  }
}

export const driver: Driver<ExpoConnection> = {
  async open(name) {
    const database = await openFile(name)
    await (await openDirectory(NAMES)).getFileHandle(name, { create: true })
    return new ExpoConnection(database)
  },
  copy: (source, target) => source.copyInto(target),
  async delete(name) {
    if (!(await listNames(NAMES)).includes(name)) return
    await possessFiles()
    for (const ending of ['', ...JOURNAL_ENDINGS]) await deleteDatabaseAsync(name + ending)
    await (await openDirectory(NAMES)).removeEntry(name)
  },
  list: () => listNames(NAMES),
  async size(name) {
    if (!(await listNames(NAMES)).includes(name)) return null
    // Opened twice, a file has one connection all the same. Between commits there is no journal.
    const database = await openFile(name)
    try {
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
