import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { databases } from '@/platform/database'
import type { Database } from '@/platform/database.types'
import { DAILY_SCHEMA } from '@/store/schema/daily-schema'
import { LAB_SCHEMA } from '@/store/schema/lab-schema'
import { LOCAL_MATERIAL_SCHEMA } from '@/store/schema/local-material-schema'
import { MIGRATION_META_SCHEMA } from '@/store/schema/migration-meta-schema'
import { RECORD_SYNC_TABLES, recordSyncEntityId } from '@/store/schema/record-sync-entities'
import { installRecordSyncSchema } from '@/store/schema/record-sync-schema'
import { TIMELINE_SCHEMA } from '@/store/schema/timeline-schema'
import { USER_METRICS_SCHEMA } from '@/store/schema/user-metrics-schema'

const NAME = 'record-sync-schema-test.db'
const HEX_ID = /^[0-9a-f]{32}$/

let db: Database

beforeEach(async () => {
  await databases.delete(NAME)
  db = await databases.open(NAME)
  for (const schema of [
    MIGRATION_META_SCHEMA,
    LAB_SCHEMA,
    USER_METRICS_SCHEMA,
    DAILY_SCHEMA,
    TIMELINE_SCHEMA,
    LOCAL_MATERIAL_SCHEMA,
  ]) {
    await db.exec(schema)
  }
})

afterEach(() => db.close())

interface OutboxRow {
  entity_type: string
  entity_id: string
  mutation_id: string
  operation: string
  created_at: string
  base_json: string | null
  capture_json: string | null
  group_id: string | null
}

const outbox = () => db.all<OutboxRow>('SELECT * FROM record_sync_outbox ORDER BY rowid')

describe('capture', () => {
  const insert = "INSERT INTO daily_checkins (id, date, note) VALUES ('a', '2026-03-05', 'new')"
  const update = "UPDATE daily_checkins SET note = 'changed'"
  const updateAgain = "UPDATE daily_checkins SET note = 'changed again'"
  const remove = 'DELETE FROM daily_checkins'
  const replace =
    "INSERT OR REPLACE INTO daily_checkins (id, date, note) VALUES ('b', '2026-03-05', 'replaced')"
  const sent = 'DELETE FROM record_sync_outbox'
  const suppress = 'UPDATE record_sync_runtime SET suppress_capture = 1'

  test.each([
    ['an insert', [insert], ['upsert', null, 'new']],
    ['an insert changed twice', [insert, update, updateAgain], ['upsert', null, 'changed again']],
    [
      'two changes of a sent row',
      [insert, sent, update, updateAgain],
      ['upsert', 'new', 'changed again'],
    ],
    ['a sent row changed and deleted', [insert, sent, update, remove], ['delete', 'new', null]],
    ['a sent row replaced', [insert, sent, replace], ['upsert', 'new', 'replaced']],
    ['a sent row deleted and made anew', [insert, sent, remove, insert], ['upsert', 'new', 'new']],
    ['an unsent row replaced', [insert, replace], ['upsert', null, 'replaced']],
    ['changes while it is off', [suppress, insert, update, replace, remove], undefined],
  ])('%s', async (_, statements, expected) => {
    await installRecordSyncSchema(db)
    for (const statement of statements) await db.run(statement)

    const note = (json: string | null) => json && JSON.parse(json).note
    const found = (await outbox()).map((row) => {
      expect(row).toMatchObject({ entity_type: 'daily_checkins', entity_id: '2026-03-05' })
      return [row.operation, note(row.base_json), note(row.capture_json)]
    })
    expect(found).toEqual(expected ? [expected] : [])
  })

  test('a replaced row with another key is deleted, and its successor is new', async () => {
    await installRecordSyncSchema(db)
    const value = (id: string) => `
      INSERT OR REPLACE INTO user_lab_concept_observations
        (id, concept_id, source_report_id, report_item_id, observed_at, raw_name)
      VALUES ('${id}', 'concept', 'report', 'item', '2026-03-05', 'C3')`
    await db.run(value('old'))
    await db.run(sent)
    await db.run(value('new'))
    expect((await outbox()).map((row) => [row.entity_id, row.operation])).toEqual([
      ['old', 'delete'],
      ['new', 'upsert'],
    ])
  })

  test('every change has ids of its own and the time in which it was made', async () => {
    await installRecordSyncSchema(db)
    await db.run(insert)
    const [first] = await outbox()
    await db.run(update)
    const [second] = await outbox()
    for (const row of [first!, second!]) {
      expect(row.mutation_id).toMatch(HEX_ID)
      expect(row.group_id).toMatch(HEX_ID)
      expect(new Date(row.created_at).toISOString()).toBe(row.created_at)
    }
    expect(second!.mutation_id).not.toBe(first!.mutation_id)
  })

  test('a row is taken whole, with columns that came later', async () => {
    await installRecordSyncSchema(db)
    await db.exec("ALTER TABLE medications ADD COLUMN maker TEXT DEFAULT 'unknown'")
    await installRecordSyncSchema(db)
    await db.run(
      "INSERT INTO medications (id, name, pills_per_time) VALUES ('m', '硫酸\"羟\"氯喹', 0.5)",
    )
    const row = await db.first('SELECT * FROM medications')
    const [entry] = await outbox()
    expect(JSON.parse(entry!.capture_json!)).toEqual({ ...row, maker: 'unknown' })
  })
})

describe('entity ids', () => {
  /** A row with a value of its own in every column that must have one. */
  async function insertRow(table: string, values: Record<string, string | null> = {}) {
    const columns = await db.all<{ name: string }>(`PRAGMA table_info(${table})`)
    const row = Object.fromEntries(columns.map(({ name }) => [name, `${table} ${name}`]))
    Object.assign(row, values)
    const names = Object.keys(row)
    await db.run(
      `INSERT INTO ${table} (${names.join(', ')}) VALUES (${names.map(() => '?').join(', ')})`,
      Object.values(row),
    )
    return row
  }

  test('are the same in the database and in memory, for every table', async () => {
    await db.exec(`
      CREATE TABLE metric_display_groups (id TEXT PRIMARY KEY);
      CREATE TABLE metric_display_group_anchors (id TEXT PRIMARY KEY)`)
    await installRecordSyncSchema(db)
    const expected = []
    for (const table of RECORD_SYNC_TABLES) {
      expected.push([table, recordSyncEntityId(table, await insertRow(table))])
    }
    const captured = (await outbox()).map((row) => [row.entity_type, row.entity_id])
    expect(captured).toEqual(expected)
  })

  test.each([
    ['lab_reports', { id: 'local', server_id: 'server' }, 'server'],
    ['lab_reports', { id: 'local', server_id: '' }, 'local'],
    ['lab_reports', { id: 'local', server_id: null }, 'local'],
    ['body_signal_entries', { date: '2026-03-05', signal_id: 'weight' }, '2026-03-05:weight'],
    ['local_materials', { kind: 'lab_report', source_id: 'r1' }, 'lab_report:r1'],
  ] as const)('%s %o', async (table, values, id) => {
    await installRecordSyncSchema(db)
    const row = await insertRow(table, values)
    expect(recordSyncEntityId(table, row)).toBe(id)
    expect((await outbox())[0]!.entity_id).toBe(id)
  })
})

describe('installing', () => {
  test('queues once the rows that were there before, reports under the id that all phones know', async () => {
    await db.exec(`
      INSERT INTO medications (id, name) VALUES ('m', 'Prednisone');
      INSERT INTO body_signal_entries (id, date, signal_id, kind, value_json)
        VALUES ('e', '2026-03-05', 'weight', 'number', '52');
      INSERT INTO lab_reports (id, server_id) VALUES ('local', 'server'), ('alone', NULL);`)
    await installRecordSyncSchema(db)
    expect(await outbox()).toHaveLength(4)

    // As an earlier version left it: reports wait under their local ids, one of them already gone.
    await db.exec(`
      DELETE FROM migration_meta;
      DELETE FROM record_sync_outbox;
      UPDATE record_sync_state SET cursor = 7;
      INSERT INTO record_sync_shadow (entity_type, entity_id, payload_json, server_revision)
        VALUES ('lab_reports', 'gone', '{"server_id":"gone-server"}', 3);
      INSERT INTO record_sync_outbox
          (entity_type, entity_id, mutation_id, operation, created_at, base_json)
        VALUES ('lab_reports', 'local', 'kept', 'upsert', '2026-03-05T00:00:00.000Z', '{}'),
          ('lab_reports', 'gone', 'kept too', 'delete', '2026-03-05T00:00:00.000Z', '{}');`)
    await installRecordSyncSchema(db)

    const rows = await outbox()
    expect(
      rows.map((row) => [row.entity_type, row.entity_id, row.operation, row.base_json]).sort(),
    ).toEqual([
      ['body_signal_entries', '2026-03-05:weight', 'upsert', null],
      ['lab_reports', 'alone', 'upsert', null],
      ['lab_reports', 'gone-server', 'delete', '{}'],
      ['lab_reports', 'server', 'upsert', '{}'],
      ['medications', 'm', 'upsert', null],
    ])
    expect(new Set(rows.map((row) => row.mutation_id)).size).toBe(rows.length)
    expect(await db.first('SELECT cursor FROM record_sync_state')).toEqual({ cursor: 0 })

    await db.run('DELETE FROM record_sync_outbox')
    await installRecordSyncSchema(db)
    expect(await outbox()).toEqual([])
  })

  test('again keeps the device and the cursor, and restarts the transfers that were cut off', async () => {
    await installRecordSyncSchema(db)
    const device = await db.first<{ device_id: string }>('SELECT * FROM record_sync_device')
    expect(device!.device_id).toMatch(HEX_ID)
    await db.exec(`
      UPDATE record_sync_state SET cursor = 7;
      INSERT INTO record_sync_asset_jobs
          (entity_type, entity_id, column_name, direction, payload_json, status)
        VALUES ('lab_reports', 'r', 'image_uri', 'upload', '{}', 'transferring');`)
    await installRecordSyncSchema(db)
    expect(await db.first('SELECT * FROM record_sync_device')).toEqual(device)
    expect(await db.first('SELECT cursor FROM record_sync_state')).toEqual({ cursor: 7 })
    expect(await db.first('SELECT status FROM record_sync_asset_jobs')).toEqual({
      status: 'queued',
    })
  })
})
