import { checkValues } from '@/platform/database-statement'
import type { Sql, SqlBinds, SqlValue } from '@/platform/database.types'
import { parsePayload } from '@/user-metrics/operation-payload'
import type {
  ManualMetricEntry,
  UserMetric,
  UserMetricConcept,
  UserMetricGroup,
  UserMetricGroupMember,
  UserMetricGroupSeriesLink,
  UserMetricMembership,
  UserMetricOperation,
  UserMetricOperationPayload,
  UserMetricRule,
  UserMetricSource,
} from '@/user-metrics/records'

/** What becomes of a column when its row is written again. */
type Rewrite = 'keeps' | 'changes' | 'changes unless null'

/** A table whose rows are read and written as records. */
export interface RecordTable<Row extends object> {
  readonly name: string
  readonly fields: Readonly<Record<keyof Row, Rewrite>>
  /** The column by which a row is found again, where that isn't its id. */
  readonly key?: string
  /** Where something is stored in another form than the record has it. */
  readonly read?: (stored: StoredRow<Row>) => Row
}

/** A record as SQLite gives it: lists and objects as JSON text, true as 1. */
type StoredRow<Row> = { [Field in keyof Row]: Stored<Row[Field]> }
type Stored<Value> = Value extends boolean ? number : Value extends object ? string : Value

const REVISED = { revision: 'changes', createdAt: 'keeps', updatedAt: 'changes' } as const

export const CONCEPTS: RecordTable<UserMetricConcept> = {
  name: 'user_metric_concepts',
  fields: { id: 'keeps', displayName: 'changes', normalizedName: 'changes', ...REVISED },
}

export const GROUPS: RecordTable<UserMetricGroup> = {
  name: 'user_metric_groups',
  fields: {
    id: 'keeps',
    primaryConceptId: 'keeps',
    displayName: 'changes',
    normalizedName: 'changes',
    knowledgeProjectKey: 'changes unless null',
    ...REVISED,
  },
}

export const GROUP_MEMBERS: RecordTable<UserMetricGroupMember> = {
  name: 'user_metric_group_members',
  fields: { id: 'keeps', groupId: 'changes', conceptId: 'keeps', joinedAt: 'changes', ...REVISED },
}

export const METRICS: RecordTable<UserMetric> = {
  name: 'user_metrics',
  fields: {
    id: 'keeps',
    conceptId: 'changes',
    displayName: 'changes',
    normalizedName: 'changes',
    valueKind: 'changes',
    originKind: 'changes',
    standardUnitRaw: 'changes',
    referenceLow: 'changes',
    referenceHigh: 'changes',
    specimenFamily: 'changes',
    statusScale: 'changes',
    methodKeys: 'changes',
    linkedIndicatorId: 'changes',
    linkedIndicatorKey: 'changes unless null',
    state: 'changes',
    mergedIntoId: 'changes',
    ...REVISED,
  },
  read: (stored) => Object.assign(stored, { methodKeys: JSON.parse(stored.methodKeys || '[]') }),
}

export const GROUP_SERIES_LINKS: RecordTable<UserMetricGroupSeriesLink> = {
  name: 'user_metric_group_series_links',
  fields: {
    id: 'keeps',
    groupId: 'changes',
    metricId: 'keeps',
    anchorMetricId: 'changes',
    conversionIndicatorId: 'changes',
    conversionFromUnit: 'changes',
    conversionToUnit: 'changes',
    conversionMultiplier: 'changes',
    conversionOffset: 'changes',
    ...REVISED,
  },
}

export const SOURCES: RecordTable<UserMetricSource> = {
  name: 'user_metric_sources',
  fields: {
    id: 'keeps',
    metricId: 'changes',
    sourceKind: 'changes',
    sourceId: 'changes',
    contextKey: 'changes',
    createdAt: 'keeps',
    updatedAt: 'changes',
  },
}

export const MEMBERSHIPS: RecordTable<UserMetricMembership> = {
  name: 'user_metric_memberships',
  fields: {
    id: 'keeps',
    metricId: 'changes',
    sourceKind: 'keeps',
    sourceObservationId: 'keeps',
    sourceReportId: 'keeps',
    sourceReportItemId: 'keeps',
    originMetricId: 'keeps',
    assignedBy: 'changes',
    ruleId: 'changes',
    operationId: 'changes',
    needsReview: 'changes',
    createdAt: 'keeps',
    updatedAt: 'changes',
  },
  read: (stored) => Object.assign(stored, { needsReview: stored.needsReview === 1 }),
}

/** A typed-in value stays on its series when the person edits it. */
export const MANUAL_ENTRIES: RecordTable<ManualMetricEntry> = {
  name: 'manual_metric_entries',
  fields: {
    id: 'keeps',
    metricId: 'keeps',
    inputKind: 'changes',
    observedAt: 'changes',
    resultRaw: 'changes',
    normalizedValue: 'changes',
    normalizedUnit: 'changes',
    referenceLow: 'changes',
    referenceHigh: 'changes',
    sourceKind: 'changes',
    hospitalName: 'changes',
    doctorName: 'changes',
    departmentName: 'changes',
    note: 'changes',
    createdAt: 'keeps',
    updatedAt: 'changes',
  },
}

export const RULES: RecordTable<UserMetricRule> = {
  name: 'user_metric_rules',
  fields: {
    id: 'keeps',
    metricId: 'changes',
    matchKey: 'changes',
    normalizedAlias: 'changes',
    specimenFamily: 'changes',
    valueKind: 'changes',
    unitKey: 'changes',
    methodKey: 'changes',
    hospitalName: 'changes',
    reportType: 'changes',
    sectionNameRaw: 'changes',
    source: 'changes',
    reason: 'changes',
    disabledAt: 'changes',
    createdAt: 'keeps',
    updatedAt: 'changes',
  },
}

export const OPERATIONS: RecordTable<UserMetricOperation> = {
  name: 'user_metric_operations',
  fields: {
    id: 'keeps',
    type: 'keeps',
    sourceMetricId: 'keeps',
    targetMetricId: 'keeps',
    payload: 'changes',
    status: 'changes',
    createdAt: 'keeps',
    undoneAt: 'changes',
  },
  read({ payload: json, ...stored }) {
    let payload: UserMetricOperationPayload | undefined
    return {
      // The journal is long, and few of its payloads are ever looked at. Behind a spread it would be read at once by
      // some builds.
      get payload() {
        payload ??= parsePayload(json)
        return payload
      },
      ...stored,
    }
  },
}

const JSON_COLUMNS: Readonly<Record<string, string>> = {
  methodKeys: 'method_keys_json',
  payload: 'payload_json',
}

function columnOf(field: string) {
  return JSON_COLUMNS[field] ?? field.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)
}

/** All rows, or those with the ids, in the order of the table. */
export function readRows<Row extends object>(
  db: Sql,
  table: RecordTable<Row>,
  ids?: readonly string[],
): Promise<Row[]> {
  if (!ids) return selectRows(db, table, 'ORDER BY rowid')
  const chosen = 'WHERE id IN (SELECT value FROM json_each(?)) ORDER BY rowid'
  return selectRows(db, table, chosen, [JSON.stringify(ids)])
}

/** The rows that the conditions, in SQL, leave in their order. */
export async function selectRows<Row extends object>(
  db: Sql,
  { name, fields, read }: RecordTable<Row>,
  conditions: string,
  binds?: SqlBinds,
): Promise<Row[]> {
  const columns = Object.keys(fields).map((field) => `${columnOf(field)} AS ${field}`)
  const rows = await db.all<StoredRow<Row>>(
    `SELECT ${columns.join(', ')} FROM ${name} ${conditions}`,
    binds,
  )
  // Without a reader the two forms are the same.
  return read ? rows.map(read) : (rows as unknown as Row[])
}

export function insertRows<Row extends object>(
  db: Sql,
  table: RecordTable<Row>,
  rows: readonly Row[],
) {
  return insert(db, table, rows, '')
}

/** Leaves everything as it is where a row would clash with another, in whatever column. */
export function insertMissingRows<Row extends object>(
  db: Sql,
  table: RecordTable<Row>,
  rows: readonly Row[],
) {
  return insert(db, table, rows, 'ON CONFLICT DO NOTHING')
}

/**
 * Adds rows, and renews those that are there. They are never replaced: that would move a row to the end of
 * its table, and reach the person's other devices as a deletion.
 */
export function writeRows<Row extends object>(
  db: Sql,
  table: RecordTable<Row>,
  rows: readonly Row[] = [],
) {
  const changes = Object.entries<Rewrite>(table.fields).flatMap(([field, rewrite]) => {
    const column = columnOf(field)
    if (rewrite === 'keeps') return []
    if (rewrite === 'changes') return `${column} = excluded.${column}`
    return `${column} = coalesce(excluded.${column}, ${column})`
  })
  const found = `ON CONFLICT (${table.key ?? 'id'}) DO UPDATE SET ${changes.join(', ')}`
  return insert(db, table, rows, found)
}

/** All rows in one statement, for on a phone it is the number of statements that takes the time. */
async function insert<Row extends object>(
  db: Sql,
  { name, fields }: RecordTable<Row>,
  rows: readonly Row[],
  onConflict: string,
) {
  if (rows.length === 0) return
  const members = Object.keys(fields) as (keyof Row & string)[]
  const values = rows.map((row) => members.map((member) => storedForm(row[member])))
  for (const row of values) checkValues(name, row)
  await db.run(
    `INSERT INTO ${name} (${members.map(columnOf).join(', ')})
      SELECT ${members.map((_, index) => `value ->> ${index}`).join(', ')}
      FROM json_each(?)
      WHERE true ${onConflict}`,
    [JSON.stringify(values)],
  )
}

/** What `writeRows` leaves of the rows that were in the table. */
export function mergeRows<Row extends { id: string }>(
  { fields }: RecordTable<Row>,
  stored: readonly Row[],
  written: readonly Row[] = [],
): readonly Row[] {
  if (written.length === 0) return stored
  const added = new Map(written.map((row) => [row.id, row]))
  const renewed = stored.map((before) => {
    const row = added.get(before.id)
    if (!row) return before
    added.delete(before.id)
    return mergeRow(fields, before, row)
  })
  return [...renewed, ...added.values()]
}

function mergeRow<Row extends object>(
  fields: RecordTable<Row>['fields'],
  before: Row,
  written: Row,
): Row {
  const merged = { ...written }
  for (const field of Object.keys(fields) as (keyof Row)[]) {
    const rewrite = fields[field]
    const stays = rewrite === 'changes unless null' ? written[field] === null : rewrite === 'keeps'
    if (stays) merged[field] = before[field]
  }
  return merged
}

function storedForm(value: unknown): SqlValue {
  if (typeof value === 'boolean') return Number(value)
  if (typeof value === 'object' && value) return JSON.stringify(value)
  return value as SqlValue
}
