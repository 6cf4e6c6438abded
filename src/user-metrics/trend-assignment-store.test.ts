import { beforeAll, expect, test } from 'vitest'
import type { Database } from '@/platform/database.types'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import {
  resolveActiveTrendAssignmentMetric,
  type SavedTrendAssignment,
} from '@/user-metrics/trend-assignment-store'

let db: Database

/** Id, trend, state, successor and indicator of each series; the first is the oldest. */
const SERIES = `
  ana-old     ana     active    -           ana
  ana-new     ana     active    -           anti_dsdna_quantitative
  c3          c3      active    -           c3
  c3-other    c3-too  active    -           c3
  esr         esr     active    -           -
  absorbed    esr     merged    absorbed-2  -
  absorbed-2  esr     merged    ana-new     -
  dead-end    esr     merged    archived    -
  round       esr     merged    about       -
  about       esr     merged    round       -
  archived    gone    archived  -           -
`

beforeAll(async () => {
  db = await openNewRecord()
  const rows = SERIES.trim()
    .split('\n')
    .map((row) => row.trim().split(/\s+/))
  for (const [n, [id = '', trend = '', state = '', ...known]] of rows.entries()) {
    const [successor, indicator] = known.map((text) => (text === '-' ? null : text))
    await db.run(
      `INSERT INTO user_metrics (id, concept_id, display_name, normalized_name, value_kind, state,
          merged_into_id, linked_indicator_key, created_at, updated_at)
        VALUES (?1, ?1, '', '', 'numeric', ?2, ?3, ?4, ?5, '')`,
      [id, state, successor ?? null, indicator ?? null, `2026-01-${10 + n}`],
    )
    await db.run(
      `INSERT OR IGNORE INTO user_metric_groups (id, primary_concept_id, display_name,
          normalized_name, knowledge_project_key, created_at, updated_at)
        VALUES (?1, ?1, '', '', CASE ?1 WHEN 'esr' THEN 'sedimentation' END, '', '')`,
      [trend],
    )
    await db.run(
      `INSERT INTO user_metric_group_members (id, group_id, concept_id, joined_at, created_at,
          updated_at)
        VALUES (?2, ?1, ?2, '', '', '')`,
      [trend, id],
    )
    await db.run(
      `INSERT INTO user_metric_group_series_links (id, group_id, metric_id, anchor_metric_id,
          created_at, updated_at)
        VALUES (?2, ?1, ?2, ?2, '', '')`,
      [trend, id],
    )
  }
})

test.each<[string, string | null, SavedTrendAssignment]>([
  ['itself', 'c3', { targetMetricId: 'c3' }],
  ['itself within its trend', 'ana-new', { targetMetricId: 'ana-new', targetGroupId: 'ana' }],
  ['the oldest of its trend', 'ana-old', { targetMetricId: 'unknown', targetGroupId: 'ana' }],
  ['itself without its trend', 'c3', { targetMetricId: 'c3', targetGroupId: 'unknown' }],
  ['what it was merged into', 'ana-new', { targetMetricId: 'absorbed' }],
  ['nothing after a merge that ended', null, { targetMetricId: 'dead-end', targetStableKey: 'c3' }],
  ['nothing after merges in a circle', null, { targetMetricId: 'round', targetStableKey: 'ana' }],
  ['its key when archived', 'ana-old', { targetMetricId: 'archived', targetStableKey: 'ana' }],
  ['its key when unknown', 'ana-new', { targetStableKey: 'project:anti_dsdna' }],
  ['its key when the trend has it', 'esr', { targetStableKey: 'project:sedimentation' }],
  ['nothing when two trends have its key', null, { targetStableKey: 'indicator:c3' }],
  ['nothing without a key', null, { targetMetricId: 'archived' }],
])('a saved choice means %s: %s', async (_, expected, assignment) => {
  expect(await resolveActiveTrendAssignmentMetric(db, assignment)).toBe(expected)
})
