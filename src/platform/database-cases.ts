import type { Database, Databases, Sql, SqlValue } from '@/platform/database.types'

/** One promise of the database module, to be kept by every SQLite that it stands on. */
export interface DatabaseCase {
  name: string
  /** The databases must lose patience with standing work within a second. */
  check(databases: Databases): Promise<void>
}

const FILES = ['cases-first.db', 'cases-second.db', 'cases-third.db']

function withDatabase(
  name: string,
  check: (db: Database, databases: Databases) => Promise<void>,
): DatabaseCase {
  return {
    name,
    async check(databases) {
      for (const file of FILES) await databases.delete(file)
      const db = await databases.open(FILES[0]!)
      try {
        await db.exec('PRAGMA journal_mode = WAL')
        await db.exec('CREATE TABLE notes (id INTEGER PRIMARY KEY, text TEXT, size REAL, any)')
        await check(db, databases)
      } finally {
        await db.close()
      }
      for (const file of FILES) await databases.delete(file)
    },
  }
}

function equal(actual: unknown, expected: unknown) {
  const [got, wanted] = [JSON.stringify(actual), JSON.stringify(expected)]
  if (got !== wanted) throw new Error(`got ${got}, wanted ${wanted}`)
}

async function fails(promise: Promise<unknown>, message: string | RegExp) {
  const outcome = await promise.then(
    (value) => `success with ${JSON.stringify(value)}`,
    (error: Error) => error.message,
  )
  if (typeof message === 'string' ? outcome !== message : !message.test(outcome)) {
    throw new Error(`got "${outcome}", wanted the failure "${message}"`)
  }
}

const add = (sql: Sql, text: string) => sql.run('INSERT INTO notes (text) VALUES (?)', [text])

async function texts(sql: Sql): Promise<string[]> {
  const rows = await sql.all<{ text: string }>('SELECT text FROM notes ORDER BY id')
  return rows.map(({ text }) => text)
}

const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

export const databaseCases: readonly DatabaseCase[] = [
  withDatabase('values come back as they were given', async (db) => {
    const values = ['', '0', 'é 狼疮 👩🏽‍⚕️\n', 0, -1.5, 0.1 + 0.2, 2 ** 53 - 1, -(2 ** 40), null]
    for (const value of values) await db.run('INSERT INTO notes (any) VALUES (?)', [value])
    const rows = await db.all<{ any: SqlValue }>('SELECT any FROM notes ORDER BY id')
    equal(
      rows.map(({ any }) => any),
      values,
    )
    await db.run('INSERT INTO notes (id, text, size, any) VALUES (?, ?, ?, ?)', [100, 5, 5, 5])
    equal(await db.first('SELECT text, size, typeof(any) AS type FROM notes WHERE id = ?', [100]), {
      text: '5',
      size: 5,
      type: 'integer',
    })
    equal(await db.first('SELECT id FROM notes WHERE id = ?', [101]), null)
  }),

  withDatabase('other values never reach the database', async (db) => {
    const refused = [NaN, Infinity, 2 ** 53, true, undefined, 1n, new Date(0), 'a\0b']
    for (const value of refused) {
      const binds = [value] as SqlValue[]
      await fails(db.run('INSERT INTO notes (any) VALUES (?)', binds), 'DATABASE_BIND_REFUSED')
      await fails(db.all('SELECT ?', binds), 'DATABASE_BIND_REFUSED')
    }
    const two = "INSERT INTO notes (text, any) VALUES (?, ? || '?')"
    await fails(db.run(two, ['a']), 'DATABASE_BIND_REFUSED')
    await fails(db.run(two, ['a', 'b', 'c']), 'DATABASE_BIND_REFUSED')
    equal(await texts(db), [])
    await db.run('INSERT INTO notes (text, any) VALUES (?1, ?1)', ['once'])
    equal(await texts(db), ['once'])
  }),

  withDatabase('a write tells its own rows, and SQLite its own words', async (db) => {
    equal(await add(db, 'a'), { changes: 1, lastInsertRowId: 1 })
    equal((await db.run("INSERT INTO notes (text) VALUES ('b'), ('c')")).changes, 2)
    equal((await db.run('CREATE TABLE other (id)')).changes, 0)
    equal((await db.run('UPDATE notes SET text = text WHERE id > 5')).changes, 0)
    const upsert = `WITH new (id, text) AS (SELECT 3, 'd') INSERT INTO notes (id, text)
      SELECT id, text FROM new WHERE true ON CONFLICT (id) DO UPDATE SET text = excluded.text`
    equal((await db.run(upsert)).changes, 1)
    equal(await texts(db), ['a', 'b', 'd'])
    await fails(db.exec('ALTER TABLE notes ADD COLUMN text TEXT'), /duplicate column name: text/)
    const again = 'INSERT INTO notes (id) VALUES (?)'
    await fails(db.run(again, [1]), /UNIQUE constraint failed: notes.id/)
    await db.run(again, [9])
  }),

  withDatabase('a replaced row counts as deleted, a missing parent as no fault', async (db) => {
    await db.exec(`
      CREATE TABLE gone (id);
      CREATE TRIGGER note_gone AFTER DELETE ON notes BEGIN
        INSERT INTO gone VALUES (OLD.id);
      END;
      CREATE TABLE child (id REFERENCES gone (id));
      INSERT INTO child VALUES (5);
      INSERT INTO notes (id, text) VALUES (7, 'old');
      INSERT OR REPLACE INTO notes (id, text) VALUES (7, 'new');`)
    equal(await db.all('SELECT id FROM gone'), [{ id: 7 }])
  }),

  withDatabase('a statement issued during a transaction waits and is kept', async (db) => {
    let outside: Promise<unknown> | undefined
    const work = db.transaction(async (tx) => {
      await add(tx, 'inside')
      outside = add(db, 'outside')
      await wait(20)
      equal(await texts(tx), ['inside'])
      throw new Error('given up')
    })
    await fails(work, 'given up')
    await outside
    equal(await texts(db), ['outside'])
  }),

  withDatabase('a transaction inside one is undone by itself', async (db) => {
    await db.transaction(async (tx) => {
      await add(tx, 'before')
      const inner = tx.transaction(async (innerTx) => {
        await add(innerTx, 'inner')
        await innerTx.transaction((innermost) => add(innermost, 'innermost'))
        throw new Error('given up')
      })
      const sibling = add(tx, 'sibling')
      await fails(inner, 'given up')
      await sibling
      await tx.transaction((innerTx) => add(innerTx, 'after'))
    })
    equal(await texts(db), ['before', 'sibling', 'after'])
  }),

  withDatabase('statements of one transaction work in order, or not at all', async (db) => {
    const names = ['a', 'b', 'c', 'd']
    await db.transaction((tx) => Promise.all(names.map((name) => add(tx, name))))
    equal(await texts(db), names)
    const broken = db.transaction((tx) =>
      Promise.all([add(tx, 'e'), tx.run('INSERT INTO nowhere VALUES (1)'), add(tx, 'f')]),
    )
    await fails(broken, /no such table: nowhere/)
    const hasty = db.transaction(async (tx) => {
      for (const name of names) void add(tx, name)
      throw new Error('given up')
    })
    await fails(hasty, 'given up')
    equal(await texts(db), names)
  }),

  withDatabase('a commit that fails leaves nothing behind', async (db) => {
    await db.exec(`PRAGMA foreign_keys = ON;
      CREATE TABLE child (note REFERENCES notes (id) DEFERRABLE INITIALLY DEFERRED)`)
    const { revision } = db
    const work = db.transaction(async (tx) => {
      await add(tx, 'a')
      await tx.run('INSERT INTO child VALUES (5)')
    })
    await fails(work, /FOREIGN KEY constraint failed/)
    equal([await texts(db), db.revision], [[], revision])
    await db.transaction((tx) => add(tx, 'b'))
    equal(await texts(db), ['b'])
  }),

  withDatabase('what follows a transaction that SQLite has ended is not kept', async (db) => {
    await add(db, 'a')
    const work = db.transaction(async (tx) => {
      await add(tx, 'b')
      await fails(tx.run('INSERT OR ROLLBACK INTO notes (id) VALUES (1)'), /UNIQUE/)
      await fails(add(tx, 'c'), 'DATABASE_TRANSACTION_LOST')
    })
    await fails(work, 'DATABASE_TRANSACTION_LOST')
    await db.transaction((tx) => add(tx, 'd'))
    equal(await texts(db), ['a', 'd'])
  }),

  withDatabase('a transaction begins and ends with its work only', async (db) => {
    let kept: Sql | undefined
    await db.transaction(async (tx) => {
      kept = tx
      await fails(tx.exec("INSERT INTO notes (text) VALUES ('a'); COMMIT"), /BY_HAND/)
    })
    await fails(add(kept!, 'b'), 'DATABASE_TRANSACTION_ENDED')
    await fails(db.exec('/* now */ BEGIN'), 'DATABASE_TRANSACTION_BY_HAND')
    await fails(db.run('savepoint a'), 'DATABASE_TRANSACTION_BY_HAND')
    equal(await texts(db), [])
  }),

  withDatabase('work that waits for itself fails, slow work does not', async (db) => {
    const before = db.transaction(() => wait(20))
    const stuck = db.transaction(async (tx) => {
      await add(tx, 'a')
      await add(db, 'b')
    })
    const earlier = add(db, 'earlier')
    await fails(stuck, 'DATABASE_WAITS_FOR_ITSELF')
    await Promise.all([before, earlier])
    const stuckInside = db.transaction((tx) => tx.transaction(() => add(tx, 'c')))
    await fails(stuckInside, 'DATABASE_WAITS_FOR_ITSELF')
    let outside: Promise<unknown> | undefined
    await db.transaction(async (tx) => {
      outside = add(db, 'outside')
      for (let step = 0; step < 10; step++) {
        await wait(50)
        await tx.first('SELECT 1')
      }
    })
    await outside
    equal(await texts(db), ['earlier', 'outside'])
  }),

  withDatabase('the revision and the listeners tell of changed rows', async (db) => {
    let calls = 0
    const stop = db.subscribe(() => calls++)
    const moves = async (work: () => Promise<unknown>) => {
      const before = { revision: db.revision, calls }
      await work().catch(() => {})
      equal(db.revision !== before.revision, calls > before.calls)
      return calls - before.calls
    }
    const insert = "INSERT INTO notes (text) VALUES ('a')"
    const kept: [() => Promise<unknown>, number][] = [
      [() => db.run(insert), 1],
      [() => db.exec(`${insert}; ${insert}`), 1],
      [() => db.exec(`${insert}; INSERT INTO nowhere VALUES (1)`), 1],
      [() => db.first(`${insert} RETURNING id`), 1],
      [() => db.run(`${insert} RETURNING id`), 1],
      [() => db.first(insert), 1],
      [() => db.all('DELETE FROM notes WHERE id = 1 RETURNING id'), 1],
      [() => db.transaction((tx) => Promise.all([add(tx, 'b'), add(tx, 'c')])), 1],
      [() => db.transaction((tx) => tx.transaction((inner) => add(inner, 'd'))), 1],
      [() => db.transaction((tx) => tx.exec('DELETE FROM notes')), 1],
      [() => db.transaction((tx) => add(tx, 'e').then(() => tx.run('nonsense'))), 0],
      [() => db.transaction((tx) => tx.all('SELECT * FROM notes')), 0],
      [() => db.run("UPDATE notes SET text = 'f' WHERE id = -1"), 0],
      [() => db.exec('CREATE TABLE IF NOT EXISTS notes (id); DELETE FROM notes'), 0],
      [() => db.run('DROP TABLE notes'), 0],
    ]
    const heard: number[] = []
    for (const [work] of kept) heard.push(await moves(work))
    equal(
      heard,
      kept.map(([, count]) => count),
    )
    stop()
    await db.exec('CREATE TABLE notes (text); INSERT INTO notes VALUES (1)')
    equal(calls, 10)
  }),

  withDatabase('a statement sees the columns of now and holds up nobody', async (db) => {
    await db.run("INSERT INTO notes (text) VALUES ('a'), ('b')")
    equal(await db.first('SELECT * FROM notes'), { id: 1, text: 'a', size: null, any: null })
    await db.exec('ALTER TABLE notes ADD COLUMN more DEFAULT 1; ALTER TABLE notes DROP COLUMN any')
    equal(await db.first('SELECT * FROM notes'), { id: 1, text: 'a', size: null, more: 1 })
    await db.run('DROP TABLE notes')
    await fails(db.first('SELECT * FROM notes'), /no such table: notes/)
  }),

  withDatabase('a copy replaces the whole content of the other', async (db, databases) => {
    const target = await databases.open(FILES[1]!)
    await target.exec("CREATE TABLE notes (old); INSERT INTO notes VALUES ('old')")
    equal(await target.all('SELECT * FROM notes'), [{ old: 'old' }])
    await db.exec('PRAGMA user_version = 18')
    await Promise.all(Array.from({ length: 50 }, (_, number) => add(db, 'x'.repeat(number * 100))))
    const { revision } = target
    await Promise.all([db.copyInto(target), add(db, 'later')])
    equal(target.revision === revision, false)
    equal(await target.first('PRAGMA user_version'), { user_version: 18 })
    equal((await texts(target)).length, 50)
    await target.transaction((tx) => add(tx, 'new'))
    await fails(db.copyInto(db), 'DATABASE_COPY_ONTO_ITSELF')
    await Promise.all([target.copyInto(db), db.copyInto(target)])
    equal((await texts(db)).at(-1), 'new')
    await target.close()
    const again = await databases.open(FILES[1]!)
    equal((await texts(again)).length, 51)
    equal(await again.all('PRAGMA integrity_check'), [{ integrity_check: 'ok' }])
    await again.close()
  }),

  withDatabase('closing waits for what was asked before', async (db, databases) => {
    const other = await databases.open(FILES[1]!)
    await other.exec('CREATE TABLE notes (id INTEGER PRIMARY KEY, text TEXT)')
    const asked = [
      other.transaction(async (tx) => {
        await wait(20)
        await add(tx, 'a')
      }),
      add(other, 'b'),
    ]
    const closed = other.close()
    await fails(add(other, 'c'), 'DATABASE_CLOSED')
    await fails(db.copyInto(other), 'DATABASE_CLOSED')
    await closed
    await Promise.all(asked)
    const again = await databases.open(FILES[1]!)
    equal(await texts(again), ['a', 'b'])
    await again.close()
  }),

  withDatabase('handles of one file share it until the last is closed', async (db, databases) => {
    const other = await databases.open(db.name)
    let calls = 0
    other.subscribe(() => calls++)
    await add(db, 'a')
    equal([await texts(other), calls, other.revision === db.revision], [['a'], 1, true])
    await other.close()
    await add(db, 'b')
    equal([await texts(db), calls], [['a', 'b'], 1])
  }),

  withDatabase('files are found by plain names, measured and deleted', async (db, databases) => {
    for (const name of ['', '.', '../a.db', 'a/b', 'a b', '.hidden', ':memory:', 'a.db-wal']) {
      await fails(databases.open(name), 'DATABASE_NAME_REFUSED')
      await fails(databases.delete(name), 'DATABASE_NAME_REFUSED')
    }
    const name = `tidewell_${'a-Z_0'.repeat(25)}.db.before-schema-v18.bak`
    const other = await databases.open(name)
    await other.exec('CREATE TABLE a (b)')
    const names = await databases.list()
    equal([names.includes(name), names.includes(db.name)], [true, true])
    equal(
      names.filter((name) => /-(wal|shm|journal)$/.test(name)),
      [],
    )
    equal((await databases.size(name))! >= 8192, true)
    await other.transaction(async () => databases.size(name))
    const { revision } = other
    await fails(databases.delete(name), 'DATABASE_IN_USE')
    await other.close()
    await databases.delete(name)
    await databases.delete(name)
    equal([await databases.size(name), (await databases.list()).includes(name)], [null, false])
    const fresh = await databases.open(name)
    equal(await fresh.all('SELECT name FROM sqlite_master'), [])
    equal(fresh.revision === revision, false)
    await fresh.close()
    await databases.delete(name)
  }),

  withDatabase('a renamed file keeps its rows, and its name begins anew', async (db, databases) => {
    await add(db, 'kept')
    await fails(databases.rename(db.name, FILES[1]!), 'DATABASE_IN_USE')
    const other = await databases.open(FILES[2]!)
    await other.exec("CREATE TABLE notes (id, text); INSERT INTO notes VALUES (1, 'first')")
    await other.close()
    await databases.rename(FILES[2]!, FILES[1]!)
    const names = await databases.list()
    equal([names.includes(FILES[1]!), names.includes(FILES[2]!)], [true, false])
    const [moved, fresh] = await Promise.all([1, 2].map((file) => databases.open(FILES[file]!)))
    equal([await texts(moved!), await fresh!.all('SELECT * FROM sqlite_master')], [['first'], []])
    await fresh!.exec("CREATE TABLE notes (id, text); INSERT INTO notes VALUES (1, 'second')")
    equal([await texts(moved!), await texts(fresh!)], [['first'], ['second']])
    await Promise.all([moved!.close(), fresh!.close()])
  }),

  withDatabase(
    'of a damaged file the rest can be read, and nothing be written',
    async (_, databases) => {
      const damaged = await databases.open(FILES[1]!)
      await damaged.exec(`
        CREATE TABLE notes (id INTEGER PRIMARY KEY, text);
        CREATE TABLE broken (id);
        INSERT INTO notes VALUES (1, 'kept');
        PRAGMA writable_schema = ON;
        UPDATE sqlite_schema SET sql = 'CREATE TABLE' WHERE name = 'broken'`)
      await damaged.close()
      const db = await databases.open(FILES[1]!)
      await fails(texts(db), /malformed/)
      equal([await db.readDespiteDamage(), await texts(db)], [true, ['kept']])
      await fails(add(db, 'new'), /readonly/)
      await db.close()
    },
  ),

  withDatabase('there is room for many files at work at once', async (_db, databases) => {
    const names = Array.from({ length: 12 }, (_, number) => `cases-many-${number}.db`)
    const many = await Promise.all(names.map((name) => databases.open(name)))
    let working = 0
    await Promise.all(
      many.map((other) =>
        other.transaction(async (tx) => {
          await tx.exec('CREATE TABLE a (b); INSERT INTO a VALUES (1)')
          working++
          while (working < many.length) await wait(5)
        }),
      ),
    )
    for (const other of many) await other.close()
    for (const name of names) await databases.delete(name)
  }),
]
