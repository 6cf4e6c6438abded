import { vi } from 'vitest'
import { databases } from '@/platform/database'
import type { Database, Sql } from '@/platform/database.types'

/** Lets the app run so many more statements, on whatever file. Then it does nothing any more, until it starts again. */
export function letAppDieAfter(statements: number) {
  let done = 0
  const unlessDead =
    <Given extends unknown[], Result>(call: (...given: Given) => Promise<Result>) =>
    (...given: Given) =>
      done++ < statements ? call(...given) : Promise.reject(new Error('DIED'))
  const dying = <Handle extends Sql>(sql: Handle): Handle => {
    const transaction = sql.transaction.bind(sql)
    return Object.assign(sql, {
      exec: unlessDead(sql.exec.bind(sql)),
      run: unlessDead(sql.run.bind(sql)),
      first: unlessDead(sql.first.bind(sql)),
      all: unlessDead(sql.all.bind(sql)),
      transaction: unlessDead(<Result>(work: (tx: Sql) => Promise<Result>) =>
        transaction(async (tx) => {
          const result = await work(dying(tx))
          // It may also end just before the commit.
          await unlessDead(async () => {})()
          return result
        }),
      ),
    })
  }
  const { open, delete: remove, rename } = databases
  const life = [
    vi.spyOn(databases, 'open').mockImplementation(
      unlessDead(async (name) => {
        const db: Database = dying(await open(name))
        return Object.assign(db, { copyInto: unlessDead(db.copyInto.bind(db)) })
      }),
    ),
    vi.spyOn(databases, 'delete').mockImplementation(unlessDead(remove)),
    vi.spyOn(databases, 'rename').mockImplementation(unlessDead(rename)),
  ]
  return {
    restart() {
      for (const spy of life) spy.mockRestore()
      return { hasDied: done > statements, done }
    },
  }
}
