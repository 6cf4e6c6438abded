import { expect, test } from 'vitest'
import type { RecordSyncChange } from '@/backup-sync/records/protocol'
import { applyChanges } from '@/backup-sync/records/received-changes'
import type { Database, SqlValue } from '@/platform/database.types'
import { captureAccountSession } from '@/store/account-session'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const FEW_RUNS = { iterations: 5, time: 0, warmupIterations: 1, warmupTime: 0 }
const MANY_RUNS = { iterations: 200, time: 0, warmupIterations: 20, warmupTime: 0 }

function entryOf(n: number, value = n) {
  const date = new Date(Date.UTC(1990, 0, n)).toISOString().slice(0, 10)
  return {
    id: `entry-${n}`,
    date,
    signal_id: 'weight',
    kind: 'numeric',
    value_json: `{"weight":${value}}`,
    note: null,
    created_at: `${date}T08:00:00.000Z`,
    updated_at: `${date}T08:00:00.000Z`,
  } satisfies Record<string, SqlValue>
}

let revision = 0

function receive(count: number, from = 1) {
  const changes = Array.from({ length: count }, (_, index): RecordSyncChange => {
    revision += 1
    const payload = entryOf(from + index, revision)
    const entityId = `${payload.date}:weight`
    return { entityType: 'body_signal_entries', entityId, revision, payload }
  })
  return applyChanges(captureAccountSession(), { changes, nextCursor: revision, acks: [] })
}

const empty = (db: Database) =>
  db.exec(
    'DELETE FROM body_signal_entries; DELETE FROM record_sync_outbox; DELETE FROM record_sync_shadow',
  )

test('receiving 10,000 rows', async ({ bench }) => {
  const db = await openNewRecord()
  const beforeEach = () => empty(db)
  const result = await bench.compare(
    bench('receive them', { beforeEach }, () => receive(10_000)),
    bench('write them one by one', { beforeEach }, () =>
      db.transaction(async (tx) => {
        for (let n = 1; n <= 10_000; n++) {
          const entry = entryOf(n)
          await tx.run(
            `INSERT INTO body_signal_entries (${Object.keys(entry).join(', ')})
              VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
            Object.values(entry),
          )
        }
      }),
    ),
    FEW_RUNS,
  )
  const duration = (name: 'receive them' | 'write them one by one') => result.get(name).latency.min
  expect(duration('receive them') / duration('write them one by one')).toBeLessThan(6)
})

/** 250 reports of 40 lines, each with its result and that one's place on a trend. */
function describeReports() {
  const day = '2026-03-05'
  const changes: RecordSyncChange[] = []
  const add = (entityType: string, entityId: string, payload: Record<string, SqlValue>) =>
    changes.push({ entityType, entityId, revision: ++revision, payload })
  for (let report = 0; report < 250; report++) {
    const reportId = `report-${report}`
    const lines = Array.from({ length: 40 }, (_, line) => `${reportId} line ${line}`)
    const items = lines.map((id) => ({ id, rawName: 'C3', note: 'x'.repeat(800) }))
    add('lab_reports', reportId, {
      id: reportId,
      server_id: reportId,
      review_snapshot_json: JSON.stringify({ version: 7, items }),
    })
    for (const id of lines) {
      const ofLine = { id, source_report_id: reportId, source_report_item_id: id }
      add('observations', id, { ...ofLine, indicator_name_zh: 'C3', observed_at: day })
      add('user_metric_memberships', id, {
        ...ofLine,
        metric_id: 'c3',
        origin_metric_id: 'c3',
        source_kind: 'core_observation',
        source_observation_id: id,
        assigned_by: 'app',
        created_at: day,
        updated_at: day,
      })
    }
  }
  return changes
}

test('receiving 250 reports', async ({ bench }) => {
  const db = await openNewRecord()
  const tables = ['lab_reports', 'observations', 'user_metric_memberships']
  const beforeEach = async () => {
    for (const table of tables) await db.exec(`DELETE FROM ${table}`)
    await empty(db)
  }
  const changes = describeReports()
  const apply = (hasMore: boolean) => () =>
    applyChanges(captureAccountSession(), { changes, nextCursor: revision, acks: [], hasMore })
  const result = await bench.compare(
    bench('receive them', { beforeEach }, apply(false)),
    bench('only write them', { beforeEach }, apply(true)),
    FEW_RUNS,
  )
  const duration = (name: 'receive them' | 'only write them') => result.get(name).latency.min
  expect(duration('receive them') / duration('only write them')).toBeLessThan(1.5)
})

test('receiving one signal entry beside 40,000 others', async ({ bench }) => {
  const time = async (others: number) => {
    const db = await openNewRecord()
    if (others > 0) await receive(others, 100_000)
    await db.exec('DELETE FROM record_sync_outbox')
    const name = `beside ${others}`
    const result = await bench(name, () => receive(1)).run(MANY_RUNS)
    return result.latency.p50
  }
  expect((await time(40_000)) / (await time(0))).toBeLessThan(1.5)
})
