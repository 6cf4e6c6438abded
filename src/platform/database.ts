import { Directory, File } from 'expo-file-system'
import { moveAsync } from 'expo-file-system/legacy'
import { defaultDatabaseDirectory, openDatabaseAsync } from 'expo-sqlite'
import { ExpoConnection } from '@/platform/database-expo'
import { type Driver, isJournal, JOURNAL_ENDINGS, makeDatabases } from '@/platform/database-opening'

const directory = new Directory(`file://${defaultDatabaseDirectory}`)

/** The binding keeps the key-value store beside the databases. */
const KEY_VALUE_FILE = 'ExpoSQLiteStorage'

const filesOf = (name: string) =>
  ['', ...JOURNAL_ENDINGS].map((ending) => new File(directory, name + ending))

export const driver: Driver<ExpoConnection> = {
  open: async (name) => new ExpoConnection(await openDatabaseAsync(name)),
  copy: (source, target) => source.copyInto(target),
  copyToMemory: (source, change) => source.copyToMemory(change),
  async delete(name) {
    for (const file of filesOf(name)) if (file.exists) file.delete()
  },
  async rename(name, to) {
    const places = filesOf(to)
    for (const [index, file] of filesOf(name).entries())
      if (file.exists) await moveAsync({ from: file.uri, to: places[index]!.uri })
  },
  async list() {
    if (!directory.exists) return []
    return directory
      .list()
      .map(({ name }) => name)
      .filter((name) => name !== KEY_VALUE_FILE && !isJournal(name))
  },
  async size(name) {
    const [main, ...journals] = filesOf(name)
    if (!main!.exists) return null
    return journals.reduce((sum, file) => sum + file.size, main!.size)
  },
}

export const databases = makeDatabases(driver, __DEV__ ? 5000 : null)
