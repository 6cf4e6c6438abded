import { addFlights } from '@/backup-sync/records/outgoing-changes'
import type { RecordSyncMutation } from '@/backup-sync/records/protocol'
import { entityKey, joinSeparateRows } from '@/backup-sync/records/synced-rows'
import type { Sql, SqlValue } from '@/platform/database.types'
import { random } from '@/platform/random'
import type { SyncedRow } from '@/store/record-patch'
import { withoutCapture } from '@/store/schema/capture-triggers'
import type { RecordSyncTable } from '@/store/schema/record-sync-entities'

// Two phones that are apart may each make a row for one and the same thing, such as the concept of a value that
// both saw first. Everywhere the row with the smaller id stays. The other one is marked at the service with the id
// of its twin, so that every phone learns of it, in whatever order the rows come.

/** Columns whose values stand in one row of the table only, where the first of them says something. */
export const UNIQUE_COLUMNS: Partial<Record<RecordSyncTable, readonly (readonly string[])[]>> = {
  user_lab_concepts: [['server_concept_id']],
  user_lab_concept_observations: [['report_item_id']],
  user_lab_concept_aliases: [['match_key']],
  user_metric_groups: [['primary_concept_id']],
  user_metric_group_members: [['concept_id']],
  user_metric_group_series_links: [['metric_id']],
  user_metric_sources: [['source_kind', 'source_id', 'context_key']],
  user_metric_memberships: [['source_kind', 'source_observation_id']],
  user_metric_rules: [['match_key']],
  metric_display_groups: [
    ['default_key', 'view'],
    ['normalized_name', 'view', 'default_key'],
  ],
  metric_display_group_anchors: [['group_id', 'kind', 'target']],
}

type Reference = [from: RecordSyncTable, column: string, to: RecordSyncTable]

/** Columns that name a row which another phone may know under another id. */
export const REFERENCES: readonly Reference[] = [
  ['user_lab_concept_observations', 'concept_id', 'user_lab_concepts'],
  ['user_lab_concept_aliases', 'concept_id', 'user_lab_concepts'],
  ['user_metric_sources', 'source_id', 'user_lab_concepts'],
  ['user_metric_memberships', 'source_observation_id', 'user_lab_concept_observations'],
  ['user_metric_memberships', 'rule_id', 'user_metric_rules'],
  ['user_metric_group_members', 'group_id', 'user_metric_groups'],
  ['user_metric_group_series_links', 'group_id', 'user_metric_groups'],
  ['metric_display_group_anchors', 'group_id', 'metric_display_groups'],
]

/** Texts that name rows: what an undo needs, and the stars of trends. */
const TEXTS_WITH_IDS: readonly [table: RecordSyncTable, column: string][] = [
  ['user_metric_operations', 'payload_json'],
  ['knowledge_project_regroup_operations', 'payload_json'],
  ['record_sync_preferences', 'value_json'],
]

export interface ReceivedRow {
  id: string
  row: SyncedRow
  /** The twin that stays in its place, as the service knows it already. */
  twinId?: string
}

export type Twins = Awaited<ReturnType<typeof openTwins>>

export async function openTwins(tx: Sql) {
  const stored = await tx.all<{ type: RecordSyncTable; id: string; twinId: string }>(
    `SELECT entity_type AS type, old_id AS id, stable_id AS twinId FROM record_sync_id_aliases
      WHERE entity_type <> 'lab_reports'`,
  )
  const twinIds = new Map(stored.map(({ type, id, twinId }) => [entityKey(type, id), twinId]))
  let hasNewTwins = false
  const left: { table: RecordSyncTable; row: SyncedRow; twinId: string }[] = []

  /** The row that stands for this one; a twin may have found a smaller one since. */
  function staying(table: RecordSyncTable, id: string): string {
    const twinId = twinIds.get(entityKey(table, id))
    return twinId === undefined ? id : staying(table, twinId)
  }

  /** Lets the row with the smaller id stand for both, and gives that id. */
  async function join(table: RecordSyncTable, one: SyncedRow, other: SyncedRow) {
    const [kept, leaving] = String(one.id) < String(other.id) ? [one, other] : [other, one]
    const ids = { id: String(leaving.id), twinId: String(kept.id) }
    left.push({ table, row: leaving, twinId: ids.twinId })
    await leave(table, ids.id, ids.twinId)
    await tellService(tx, table, ids.id, ids.twinId)
    return ids.twinId
  }

  async function leave(table: RecordSyncTable, id: string, twinId: string) {
    twinIds.set(entityKey(table, id), twinId)
    hasNewTwins = true
    await tx.run('INSERT OR REPLACE INTO record_sync_id_aliases VALUES (?, ?, ?)', [
      table,
      id,
      twinId,
    ])
    await withoutCapture(tx, () => tx.run(`DELETE FROM ${table} WHERE id = ?`, [id]))
    await tx.run('DELETE FROM record_sync_outbox WHERE entity_type = ? AND entity_id = ?', [
      table,
      id,
    ])
  }

  /** Of the received rows those to write; there is room for each of them then. */
  async function makeRoom(table: RecordSyncTable, received: readonly ReceivedRow[]) {
    const unique = UNIQUE_COLUMNS[table]
    if (!unique) return received.map(({ row }) => row)
    const kept = new Map<string, SyncedRow>()
    for (const { id, row, twinId } of received) {
      const known = twinIds.get(entityKey(table, id))
      if (twinId !== undefined && twinId !== known) await leave(table, id, twinId)
      else if (twinId === undefined && known !== undefined) await tellService(tx, table, id, known)
      else if (twinId === undefined) kept.set(id, row)
    }
    if (table === 'user_lab_concept_aliases') await freeMappingIds(tx, kept)
    for (const columns of unique) {
      const byValue = new Map<string, SyncedRow>()
      for (const [id, row] of kept) {
        if (row[columns[0]!] == null) continue
        const value = JSON.stringify(columns.map((column) => row[column] ?? null))
        const other = byValue.get(value)
        const isKept = !other || (await join(table, row, other)) === id
        if (isKept) byValue.set(value, row)
        if (other) kept.delete(isKept ? String(other.id) : id)
      }
      for (const { row, receivedId } of await findClashes(tx, table, columns, kept.values())) {
        const received = kept.get(receivedId)
        // It gives the value away and is written anew itself.
        if (kept.has(row.id)) await tx.run(`DELETE FROM ${table} WHERE id = ?`, [row.id])
        else if (received && (await join(table, row, received)) === row.id) kept.delete(receivedId)
      }
    }
    return [...kept.values()]
  }

  /** Lets all that names a row that has left name its twin. Gives the tables that it has changed. */
  async function follow(changed: ReadonlySet<string>): Promise<Set<string>> {
    const followed = new Set<string>()
    if (twinIds.size === 0) return followed
    const hadNewTwins = hasNewTwins
    let references = REFERENCES.filter(([table]) => hadNewTwins || changed.has(table))
    do {
      for (const { table, row, twinId } of left.splice(0)) {
        if (await takeOver(tx, table, row, twinId)) followed.add(table)
      }
      hasNewTwins = false
      for (const reference of references) {
        if (await followReference(reference)) followed.add(reference[0])
      }
      // Rows that name the same by now may be twins themselves.
      references = [...REFERENCES]
    } while (hasNewTwins)
    for (const [table, column] of TEXTS_WITH_IDS) {
      if (!hadNewTwins && !changed.has(table)) continue
      if (await renameInTexts(table, column)) followed.add(table)
    }
    return followed
  }

  async function followReference([table, column, target]: Reference) {
    const ids = leftIds(target)
    if (ids.length === 0) return false
    const rows = await tx.all<Record<string, SqlValue> & { id: string }>(
      `SELECT * FROM ${table} WHERE ${column} IN (SELECT value FROM json_each(?))`,
      [JSON.stringify(ids)],
    )
    for (const row of rows) {
      const next = { ...row, [column]: staying(target, String(row[column])) }
      let isKept = true
      for (const columns of UNIQUE_COLUMNS[table] ?? []) {
        for (const clash of isKept ? await findClashes(tx, table, columns, [next]) : []) {
          isKept = (await join(table, clash.row, next)) === row.id
        }
      }
      if (!isKept) continue
      await tx.run(`UPDATE ${table} SET ${column} = ? WHERE id = ?`, [next[column]!, row.id])
    }
    return rows.length > 0
  }

  const leftIds = (table: RecordSyncTable) =>
    [...twinIds.keys()]
      .filter((key) => key.startsWith(`${table}:`))
      .map((key) => key.slice(table.length + 1))

  async function renameInTexts(table: RecordSyncTable, column: string) {
    let count = 0
    for (const target of new Set(REFERENCES.map(([, , to]) => to))) {
      for (const id of leftIds(target)) {
        for (const prefix of ['"', '"group:']) {
          const names = [`${prefix}${id}"`, `${prefix}${staying(target, id)}"`]
          const { changes } = await tx.run(
            `UPDATE ${table} SET ${column} = replace(${column}, ?1, ?2) WHERE instr(${column}, ?1)`,
            names,
          )
          count += changes
        }
      }
    }
    return count > 0
  }

  return { makeRoom, follow }
}

/** Rows of this phone that have what a received row has, although only one may. */
async function findClashes(
  tx: Sql,
  table: RecordSyncTable,
  columns: readonly string[],
  rows: Iterable<SyncedRow>,
) {
  const isSame = columns.map((column) => `t.${column} IS received.value ->> '${column}'`)
  const clashes = await tx.all<Record<string, SqlValue> & { id: string; receivedId: string }>(
    `SELECT t.*, received.value ->> 'id' AS receivedId
      FROM json_each(?) AS received CROSS JOIN ${table} AS t
      WHERE ${isSame.join(' AND ')} AND t.${columns[0]} IS NOT NULL
        AND t.id <> received.value ->> 'id'`,
    [JSON.stringify([...rows])],
  )
  return clashes.map(({ receivedId, ...row }) => ({
    row: row as SyncedRow & { id: string },
    receivedId,
  }))
}

/** Gives the row what its twin said, where that was written later or says what the row leaves open. */
async function takeOver(tx: Sql, table: RecordSyncTable, row: SyncedRow, twinId: string) {
  const kept = await tx.first<Record<string, SqlValue>>(`SELECT * FROM ${table} WHERE id = ?`, [
    twinId,
  ])
  if (!kept) return false
  const joined = { ...kept, ...joinSeparateRows(table, kept, row) }
  const changes = Object.keys(kept).filter(
    (column) => column !== 'id' && column !== 'created_at' && kept[column] !== joined[column],
  )
  if (changes.length === 0) return false
  await tx.run(
    `UPDATE ${table} SET ${changes.map((column) => `${column} = ?`).join(', ')} WHERE id = ?`,
    [...changes.map((column) => joined[column] as SqlValue), twinId],
  )
  return true
}

/** The service may have moved its id of an alias to another row: it stays where it was seen last. */
async function freeMappingIds(tx: Sql, aliases: Map<string, SyncedRow>) {
  const holders = new Map([...aliases].map(([id, row]) => [row.server_mapping_id, id]))
  for (const [id, row] of aliases) {
    if (holders.get(row.server_mapping_id) !== id)
      aliases.set(id, { ...row, server_mapping_id: null })
  }
  await tx.run(
    `UPDATE user_lab_concept_aliases SET server_mapping_id = NULL
      WHERE server_mapping_id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify([...holders.keys()].filter((id) => id != null))],
  )
}

async function tellService(tx: Sql, table: RecordSyncTable, id: string, twinId: string) {
  const mutation: RecordSyncMutation = {
    mutationId: random.uuid(),
    entityType: table,
    entityId: id,
    baseRevision: 0,
    patch: { __merged_into: twinId },
  }
  await addFlights(tx, [{ id: mutation.mutationId, body: JSON.stringify(mutation) }])
}
