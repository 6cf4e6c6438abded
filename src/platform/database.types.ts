export type SqlValue = string | number | null
export type SqlBinds = readonly SqlValue[]

export interface SqlResult {
  /** Rows that the statement itself inserted, updated or deleted; those of triggers are not counted. */
  changes: number
  lastInsertRowId: number
}

/** What code that reads and writes rows needs, inside a transaction or outside one. */
export interface Sql {
  /** Runs a script of several statements without binds. */
  exec(script: string): Promise<void>
  run(statement: string, binds?: SqlBinds): Promise<SqlResult>
  first<Row extends object>(statement: string, binds?: SqlBinds): Promise<Row | null>
  all<Row extends object>(statement: string, binds?: SqlBinds): Promise<Row[]>
  /**
   * Runs the work with the connection to itself: BEGIN IMMEDIATE, then COMMIT, or ROLLBACK when the
   * work throws. Inside another transaction it is a savepoint. Statements issued elsewhere wait until
   * it has ended; inside the work only the handle it is given may be used.
   */
  transaction<Result>(work: (tx: Sql) => Promise<Result>): Promise<Result>
}

export interface TableChange {
  table: string
  rowId: number
}

export interface Database extends Sql {
  readonly name: string
  /** A number that is another one after every commit that changed something. */
  readonly revision: number
  /** Called after a commit with what it changed; returns the way to stop listening. */
  subscribe(listener: (changes: readonly TableChange[]) => void): () => void
  /** Overwrites the whole content of the other open database with this one's. */
  copyInto(target: Database): Promise<void>
  /** Waits for the work under way. Whatever is asked of the handle afterwards fails with "DATABASE_CLOSED". */
  close(): Promise<void>
}

export interface Databases {
  /** Opens or creates the file of this name in the app's database directory. */
  open(name: string): Promise<Database>
  /** Removes the file with its journals; a file that does not exist is no failure. */
  delete(name: string): Promise<void>
  /** The names of all database files, without their journals. */
  list(): Promise<string[]>
  /** The bytes that the file takes with its journals, or null when there is none. */
  size(name: string): Promise<number | null>
}
