import {
  backupDatabaseAsync,
  deserializeDatabaseAsync,
  type SQLiteDatabase,
  type SQLiteStatement,
} from 'expo-sqlite'
import { readStatement } from '@/platform/database-statement'
import type { Connection } from '@/platform/database-transactions'
import type { SqlBinds } from '@/platform/database.types'

const KEPT_STATEMENTS = 50

/** The phone and the browser share one binding. Each call into it costs, so statements are kept prepared. */
export class ExpoConnection implements Connection {
  readonly database: SQLiteDatabase
  private readonly statements = new Map<string, SQLiteStatement>()

  constructor(database: SQLiteDatabase) {
    this.database = database
  }

  exec(script: string) {
    return this.database.execAsync(script)
  }

  async run(statement: string, binds: SqlBinds) {
    // A statement that stops at a row would stay under way, and with it what it has written.
    const { changes, lastInsertRowId } = readStatement(statement).returnsRows
      ? await this.database.runAsync(statement, [...binds])
      : await this.execute(statement, binds, async (result) => result)
    return { changes, lastInsertRowId }
  }

  first<Row extends object>(statement: string, binds: SqlBinds) {
    return this.execute(statement, binds, async (result) => {
      // The binding would run a statement without rows a second time to look for the first.
      if (readStatement(statement).writesRows)
        return ((await result.getAllAsync())[0] as Row) ?? null
      const row = await result.getFirstAsync()
      if (row) await result.resetAsync()
      return row as Row | null
    })
  }

  all<Row extends object>(statement: string, binds: SqlBinds) {
    return this.execute(statement, binds, (result) => result.getAllAsync() as Promise<Row[]>)
  }

  isInTransaction() {
    return this.database.isInTransactionAsync()
  }

  close() {
    return this.database.closeAsync()
  }

  async copyToMemory(change: (bytes: Uint8Array) => void) {
    const bytes = await this.database.serializeAsync()
    change(bytes)
    return new ExpoConnection(await deserializeDatabaseAsync(bytes))
  }

  copyInto(target: ExpoConnection) {
    return backupDatabaseAsync({ sourceDatabase: this.database, destDatabase: target.database })
  }

  private async execute<Result>(
    statement: string,
    binds: SqlBinds,
    read: (result: Awaited<ReturnType<SQLiteStatement['executeAsync']>>) => Promise<Result>,
  ): Promise<Result> {
    const prepared = this.statements.get(statement) ?? (await this.prepare(statement))
    // The latest used stands last.
    this.statements.delete(statement)
    try {
      const result = await read(await prepared.executeAsync([...binds]))
      this.statements.set(statement, prepared)
      return result
    } catch (error) {
      // It reports its failure again here, and would do so at its next use.
      await prepared.finalizeAsync().catch(() => {})
      throw error
    }
  }

  private async prepare(statement: string): Promise<SQLiteStatement> {
    const [oldest] = this.statements
    if (oldest && this.statements.size >= KEPT_STATEMENTS) {
      this.statements.delete(oldest[0])
      await oldest[1].finalizeAsync()
    }
    return this.database.prepareAsync(statement)
  }
}
