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
