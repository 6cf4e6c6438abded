import { afterEach, beforeEach, expect, test } from 'vitest'
import { clearAllTrendsTestData, seedAllTrendsTestData } from '@/dev-seed/all-trends-data'
import { runClock, stopClock } from '@/platform/clock.node'
import type { Database } from '@/platform/database.types'
import { trendsApi } from '@/trends/trends-api'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

let db: Database

beforeEach(async () => {
  db = await openNewRecord()
  stopClock('2026-03-10T23:30:00')
})
afterEach(runClock)

test('each series is drawn on its trend, whose values stand on their days', async () => {
  await seedAllTrendsTestData(db)
  await seedAllTrendsTestData(db)

  const { data: trends } = await trendsApi.listUniversal()
  const shown = trends.map(({ displayName, count, seriesCount, latestRawValue, latestAt }) => [
    displayName,
    count,
    seriesCount,
    latestRawValue,
    latestAt,
  ])
  const latest = '2026-03-03T08:00:00.000Z'
  expect(shown.sort()).toEqual(
    [
      ['维生素 D（数值演示）', 3, 1, '31.2', latest],
      ['尿蛋白定性（状态演示）', 3, 1, '++', latest],
      ['尿液颜色（分类演示）', 3, 1, '无色', latest],
      ['血涂片描述（文字演示）', 3, 1, '可见散在血小板，保留原文供下次就诊时参考。', latest],
      ['ANA 抗核抗体（滴度排版演示）', 3, 1, '胞浆颗粒型 1:320', latest],
      ['抗 Sm 抗体（边界排版演示）', 4, 2, '>8.0', latest],
    ].sort(),
  )
})

test('clearing them leaves what is the person’s own', async () => {
  await db.run("INSERT INTO lab_reports (id, server_id) VALUES ('own', 'all-trends')")
  await seedAllTrendsTestData(db)
  // Files of earlier versions have this table.
  await db.exec(`
    CREATE TABLE user_metric_sync_outbox (payload_json TEXT);
    INSERT INTO user_metric_sync_outbox
      VALUES ('{"id":"test-all-trends-metric-vitamin-d"}'), ('{"id":"own"}')`)
  await clearAllTrendsTestData(db)
  const left = await db.all(`
    SELECT id FROM lab_reports UNION ALL SELECT id FROM user_metrics
    UNION ALL SELECT id FROM user_lab_concepts UNION ALL SELECT payload_json FROM user_metric_sync_outbox`)
  expect(left).toEqual([{ id: 'own' }, { id: '{"id":"own"}' }])
})
