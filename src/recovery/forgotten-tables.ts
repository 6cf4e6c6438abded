import type { Database, Sql, SqlValue } from '@/platform/database.types'

type Entry = Readonly<Record<'type' | 'name' | 'tbl_name' | 'rootpage' | 'sql', SqlValue>>

const listPlaces = (db: Sql) =>
  db.all<Entry>(
    'SELECT type, name, tbl_name, rootpage, sql FROM sqlite_schema WHERE rootpage > 0 ORDER BY rowid',
  )

/**
 * Finds the tables again whose names and places a damaged file has lost with part of its schema. Records that begin
 * with the same version of the app have each table in the same place. So where all that the file still knows stands as
 * in a new record, the rest does too. Resolves to whether that is so.
 */
export async function recallTables(older: Database, newRecord: Sql) {
  const [known, places] = [await listPlaces(older), await listPlaces(newRecord)]
  const placeOf = new Map(places.map((entry) => [entry.name, JSON.stringify(entry)]))
  const others = known.filter(({ name }) => !placeOf.has(name))
  const isInPlace = (entry: Entry) => placeOf.get(entry.name) === JSON.stringify(entry)
  const standing = known.filter(isInPlace)
  if (standing.length === 0 || standing.length + others.length < known.length) return false
  await older.transaction(async (tx) => {
    await tx.run('DELETE FROM sqlite_schema')
    await tx.run(
      `INSERT INTO sqlite_schema (type, name, tbl_name, rootpage, sql)
        SELECT value ->> 'type', value ->> 'name', value ->> 'tbl_name', value ->> 'rootpage',
            value ->> 'sql'
          FROM json_each(?)`,
      [JSON.stringify([...places, ...others])],
    )
  })
  await older.exec('PRAGMA writable_schema = RESET; PRAGMA writable_schema = ON')
  return true
}
