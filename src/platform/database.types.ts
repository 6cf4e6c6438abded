export type SqlValue = string | number | null
/** Text without the zero character and finite numbers; whatever else fails with "DATABASE_BIND_REFUSED". */
export type SqlBinds = readonly SqlValue[]

export interface SqlResult {
  /** Rows that the statement itself inserted, updated or deleted; those of triggers are not counted. */
  changes: number
  lastInsertRowId: number
}

/** What code that reads and writes rows needs, inside a transaction or outside one. */
export interface Sql {
  /** Runs a script of several statements without binds. Outside a transaction each is kept by itself. */
  exec(script: string): Promise<void>
  run(statement: string, binds?: SqlBinds): Promise<SqlResult>
  first<Row extends object>(statement: string, binds?: SqlBinds): Promise<Row | null>
  all<Row extends object>(statement: string, binds?: SqlBinds): Promise<Row[]>
  /**
   * Runs the work with the connection to itself: BEGIN IMMEDIATE, then COMMIT, or ROLLBACK when the
   * work throws. Inside another transaction it is a savepoint. Statements issued elsewhere wait until
   * it has ended; inside the work only the handle it is given may be used. In development and tests
   * a statement that waits for the work it was issued from fails with "DATABASE_WAITS_FOR_ITSELF".
   */
  transaction<Result>(work: (tx: Sql) => Promise<Result>): Promise<Result>
}

/**
 * A handle on an open file. Handles of one file share its connection: they wait for each other, see
 * each other's rows at once, and the file closes with the last of them.
 */
export interface Database extends Sql {
  readonly name: string
  /**
   * Another number after every commit that inserted, updated or deleted rows, after a copy over this
   * database, and after every opening of its file. A change of the schema alone does not move it.
   */
  readonly revision: number
  /**
   * Called whenever the revision has moved, through this handle or another one of the same file.
   * Returns the way to stop listening; closing the handle stops it too.
   */
  subscribe(listener: () => void): () => void
  /**
   * Gives from now on what is left of a file that lacks its end or part of its schema. Otherwise such a file gives
   * nothing at all. The file itself can't be written any more; of a broken schema a copy in memory takes its place.
   * Resolves to whether the schema is whole. Fails with "DATABASE_IN_USE" while another handle on the file is open.
   */
  readDespiteDamage(): Promise<boolean>
  /** Overwrites the whole content of the other open database with this one's. */
  copyInto(target: Database): Promise<void>
  /** Waits for the work under way. Whatever is asked of the handle afterwards fails with "DATABASE_CLOSED". */
  close(): Promise<void>
}

/** Names are those of plain files: letters, digits, "_", "-" and ".". Others fail with "DATABASE_NAME_REFUSED". */
export interface Databases {
  /**
   * Opens or creates the file of this name in the app's database directory. Only one window of a browser can
   * have the files: any other waits until that one goes. Files that are still held after that fail with
   * "DATABASE_OPEN_ELSEWHERE".
   */
  open(name: string): Promise<Database>
  /**
   * Removes the file with its journals; a file that does not exist is no failure. Fails with
   * "DATABASE_IN_USE" while a handle on it is open.
   */
  delete(name: string): Promise<void>
  /**
   * Gives the file, with its journals, a name that no other has. Fails with "DATABASE_IN_USE" while a handle on it
   * is open.
   */
  rename(name: string, to: string): Promise<void>
  /** The names of all database files, without their journals. */
  list(): Promise<string[]>
  /** The bytes that the file takes with its journals, or null when there is none. */
  size(name: string): Promise<number | null>
  /**
   * Called with the name of a file whenever a statement finds that it is damaged, which `isDamage` tells of the
   * failure too. Returns the way to stop listening.
   */
  subscribeDamage(listener: (name: string) => void): () => void
}
