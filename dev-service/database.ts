import { mkdirSync } from 'node:fs'
import { dirname } from 'node:path'
import { DatabaseSync, type SQLInputValue } from 'node:sqlite'

export interface ServiceDatabase {
  exec(sql: string): void
  /** Gives the number of rows it changed. */
  run(sql: string, values?: SQLInputValue[]): number
  /** The caller names the shape of the row that its query gives. */
  first<Row>(sql: string, values?: SQLInputValue[]): Row | undefined
  all<Row>(sql: string, values?: SQLInputValue[]): Row[]
  transaction<T>(work: () => T): T
  close(): void
}

export function openServiceDatabase(file: string): ServiceDatabase {
  if (file !== ':memory:') mkdirSync(dirname(file), { recursive: true })
  // Two services may share the file: one that runs and one that a script starts beside it.
  const db = new DatabaseSync(file, { timeout: 5000, enableForeignKeyConstraints: true })

  return {
    exec: (sql) => db.exec(sql),
    run: (sql, values = []) => Number(db.prepare(sql).run(...values).changes),
    first: <Row>(sql: string, values: SQLInputValue[] = []) =>
      db.prepare(sql).get(...values) as Row | undefined,
    all: <Row>(sql: string, values: SQLInputValue[] = []) =>
      db.prepare(sql).all(...values) as Row[],
    transaction(work) {
      db.exec('BEGIN IMMEDIATE')
      try {
        const result = work()
        db.exec('COMMIT')
        return result
      } catch (error) {
        db.exec('ROLLBACK')
        throw error
      }
    },
    close() {
      if (db.isOpen) db.close()
    },
  }
}
