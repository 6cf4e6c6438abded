import { Session } from 'node:inspector'
import { test } from 'vitest'
import { fillLargeRecord } from '@/user-metrics/large-record.fixture'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import { createUserMetricsRepository } from '@/user-metrics/repository'
import { SQLiteUserMetricRepositoryStore } from '@/user-metrics/repository-store'

test('x', async () => {
  const db = await openNewRecord()
  await fillLargeRecord(db, { metrics: 400, operations: 300 })
  await db.exec(`
    WITH RECURSIVE copies(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM copies WHERE n < 19)
    INSERT INTO user_metric_operations
        (id, type, source_metric_id, target_metric_id, payload_json, status, created_at)
      SELECT id || '-' || n, type, source_metric_id, target_metric_id, payload_json, status, created_at
      FROM user_metric_operations, copies`)
  const session = new Session(); session.connect()
  const post = (m: string, p?: object) => new Promise<any>((ok, no) => session.post(m, p as any, (e: any, r: any) => e ? no(e) : ok(r)))
  await post('Profiler.enable')
  await post('Profiler.start')
  for (let k = 0; k < 6; k += 1) {
    const t = performance.now()
    const marks: number[] = []
    await db.transaction(async (save) => {
      const { reassignUserMetricMemberships } = createUserMetricsRepository(
        new SQLiteUserMetricRepositoryStore(async () => save, true))
      for (let n = 0; n < 40; n += 1) {
        const a = performance.now()
        await reassignUserMetricMemberships({ membershipIds: [`membership-${n}`], targetMetricId: `metric-${n + 60}`, allowProjectLane: true, remember: false })
        marks.push(performance.now() - a)
      }
      throw new Error('back')
    }).catch((e) => { if (e.message !== 'back') throw e })
    console.log(performance.now() - t, marks.map((m) => m.toFixed(0)).join(' '))
  }
  const { profile } = await post('Profiler.stop')
  const self = new Map<string, number>()
  const hits = new Map<number, number>()
  profile.samples.forEach((id: number, i: number) => hits.set(id, (hits.get(id) ?? 0) + profile.timeDeltas[i]))
  for (const node of profile.nodes) {
    const k = `${node.callFrame.functionName} ${node.callFrame.url.split('/').pop()}:${node.callFrame.lineNumber}`
    self.set(k, (self.get(k) ?? 0) + (hits.get(node.id) ?? 0))
  }
  console.log([...self].sort((a, b) => b[1] - a[1]).slice(0, 25).map(([k, v]) => `${(v / 1000).toFixed(0)}ms ${k}`).join('\n'))
}, 60000)
