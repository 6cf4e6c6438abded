import { expect, vi } from 'vitest'
import type { Database, Sql } from '@/platform/database.types'

/**
 * Makes the change in one life after another, each a statement longer than the last, until it is done. A life
 * that was too short must leave the record as it was. Resolves to the number of those.
 */
export async function changeInManyLives(db: Database, change: () => Promise<unknown>) {
  const before = await readWholeRecord(db)
  for (let deaths = 0; ; deaths += 1) {
    const restart = letPhoneDieAfter(db, deaths)
    const failure = await change().then(
      () => null,
      (error: Error) => error,
    )
    restart()
    if (!failure) return deaths
    if (failure.message !== 'DIED') throw failure
    expect(await readWholeRecord(db)).toEqual(before)
  }
}

/** All rows, by table. */
export async function readWholeRecord(db: Database) {
  const tables = await db.all<{ name: string }>(
    "SELECT name FROM sqlite_master WHERE type = 'table'",
  )
  return Promise.all(tables.map(({ name }) => db.all(`SELECT '${name}', * FROM ${name}`)))
}

/** Lets transactions have so many statements more. */
function letPhoneDieAfter(db: Database, statements: number) {
  let left = statements
  const dying = (tx: Sql): Sql => {
    const unlessDead =
      <Binds extends unknown[], Result>(call: (...binds: Binds) => Promise<Result>) =>
      (...binds: Binds) =>
        left-- > 0 ? call.apply(tx, binds) : Promise.reject(new Error('DIED'))
    return {
      exec: unlessDead(tx.exec),
      run: unlessDead(tx.run),
      first: unlessDead(tx.first) as Sql['first'],
      all: unlessDead(tx.all) as Sql['all'],
      transaction: (work) => tx.transaction((step) => work(dying(step))),
    }
  }
  const transaction = db.transaction.bind(db)
  const life = vi
    .spyOn(db, 'transaction')
    .mockImplementation((work) => transaction((tx) => work(dying(tx))))
  return () => life.mockRestore()
}
