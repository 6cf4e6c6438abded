import { expect, test } from 'vitest'
import { UNIQUE_COLUMNS } from '@/backup-sync/records/twin-rows'
import { RECORD_SYNC_KEY_COLUMNS, RECORD_SYNC_TABLES } from '@/store/schema/record-sync-entities'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

test('every column that only one row may fill is known, or two phones could stop sync for good', async () => {
  const db = await openNewRecord()
  for (const table of RECORD_SYNC_TABLES) {
    const indexes = await db.all<{ columns: string }>(
      `SELECT group_concat(columns.name) AS columns
        FROM pragma_index_list('${table}') AS indexes, pragma_index_info(indexes.name) AS columns
        WHERE indexes."unique" GROUP BY indexes.name`,
    )
    const known: (readonly string[])[] = [
      ['id'],
      RECORD_SYNC_KEY_COLUMNS[table],
      // The service's id of an alias may move to another row.
      ['server_mapping_id'],
      ...(UNIQUE_COLUMNS[table] ?? []),
    ]
    const unknown = indexes.filter(({ columns }) => {
      const names = columns.split(',')
      const covers = (one: readonly string[], other: readonly string[]) =>
        other.every((name) => one.includes(name))
      return !known.some((each) => covers(each, names) || covers(names, each))
    })
    expect([table, unknown]).toEqual([table, []])
  }
})
