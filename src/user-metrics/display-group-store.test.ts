import { afterEach, beforeEach, expect, test } from 'vitest'
import { databases } from '@/platform/database'
import type { Database } from '@/platform/database.types'
import { USER_METRICS_SCHEMA } from '@/store/schema/user-metrics-schema'
import type { DisplayGroupAnchor } from '@/user-metrics/display-group-anchors'
import {
  DISPLAY_GROUP_SCHEMA,
  insertDisplayAnchors,
  loadDisplayAnchors,
  reconcileDisplayGroupAnchors,
} from '@/user-metrics/display-group-store'

const NAME = 'display-groups-test.db'

let db: Database

beforeEach(async () => {
  await databases.delete(NAME)
  db = await databases.open(NAME)
  await db.exec(USER_METRICS_SCHEMA)
  await db.exec(DISPLAY_GROUP_SCHEMA)
  await db.exec(DISPLAY_GROUP_SCHEMA)
  await db.exec(`
    INSERT INTO metric_display_groups
        (id, view, name, normalized_name, icon, created_at, updated_at)
      VALUES ('group', 'lab', '', 'a', '', '', ''), ('g"1', 'lab', '', 'b', '', '', '')`)
})

afterEach(() => db.close())

async function addSeries(id: string, conceptId: string, state = 'active', mergedIntoId = '') {
  await db.run(
    `INSERT INTO user_metrics (id, concept_id, display_name, normalized_name, value_kind, state,
        merged_into_id, created_at, updated_at)
      VALUES (?, ?, '', '', 'numeric', ?, nullif(?, ''), '', '')`,
    [id, conceptId, state, mergedIntoId],
  )
}

/** Puts concepts into one trend. */
async function addTrend(groupId: string, ...conceptIds: string[]) {
  for (const conceptId of conceptIds) {
    await db.run(
      `INSERT INTO user_metric_group_members
          (id, group_id, concept_id, joined_at, created_at, updated_at)
        VALUES (?2, ?1, ?2, '', '', '')`,
      [groupId, conceptId],
    )
  }
}

async function addResult(id: string, metricId: string, report: string | null) {
  await db.run(
    `INSERT INTO user_metric_memberships (id, metric_id, source_kind, source_observation_id,
        source_report_id, source_report_item_id, origin_metric_id, assigned_by, created_at, updated_at)
      VALUES (?1, ?2, 'core_observation', ?1, ?3, 'line', ?2, '', '', '')`,
    [id, metricId, report],
  )
}

/** The anchors that one display group gains when it begins with the given one. */
async function anchorsAfter(kind: DisplayGroupAnchor['kind'], target: string) {
  await insertDisplayAnchors(db, [{ groupId: 'group', kind, target }])
  await db.transaction(reconcileDisplayGroupAnchors)
  const anchors = await loadDisplayAnchors(db)
  return anchors.map((anchor) => `${anchor.kind} ${anchor.target}`).sort()
}

test('a group follows its series into the one that it was merged into', async () => {
  await addSeries('a', 'A', 'merged', 'b')
  await addSeries('b', 'B')
  await addSeries('unrelated', 'C')
  await addResult('printed', 'b', 'report')
  await addResult('typed', 'b', null)
  expect(await anchorsAfter('metric', 'a')).toEqual([
    'concept B',
    'metric a',
    'metric b',
    'source core_observation:printed',
    'source core_observation:typed',
    'source report_item:report:line',
  ])
  const { revision } = db
  await reconcileDisplayGroupAnchors(db)
  expect(db.revision).toBe(revision)
})

test.each<[DisplayGroupAnchor['kind'], string]>([
  ['concept', 'A'],
  ['source', 'core_observation:result'],
  ['source', 'report_item:report:line'],
])('a group anchored on the %s %s shows the whole trend', async (kind, target) => {
  await addTrend('trend', 'A', 'B', 'C')
  await addTrend('other', 'D')
  for (const [id, concept] of ['aA', 'bB', 'cC', 'dD']) await addSeries(id!, concept!)
  await addSeries('archived', 'B', 'archived')
  await addResult('result', 'a', 'report')
  expect(await anchorsAfter(kind, target)).toEqual([
    'concept A',
    'concept B',
    'concept C',
    'metric a',
    'metric b',
    'metric c',
    'source core_observation:result',
    'source report_item:report:line',
  ])
})

test.each([
  ['an archived series', 'gone'],
  ['merges in a circle', 'round'],
  ['a series that is not there', 'nowhere'],
])('%s leads nowhere', async (_, target) => {
  await addSeries('gone', 'A', 'archived')
  await addSeries('round', 'A', 'merged', 'about')
  await addSeries('about', 'A', 'merged', 'round')
  await addSeries('active', 'A')
  expect(await anchorsAfter('metric', target)).toEqual([`metric ${target}`])
})

test('anchors have the id that every phone gives them', async () => {
  await insertDisplayAnchors(db, [{ groupId: 'g"1', kind: 'concept', target: '抗SSA' }])
  expect(await db.all('SELECT id FROM metric_display_group_anchors')).toEqual([
    { id: '["g\\"1","concept","抗SSA"]' },
  ])
})

test('names and default keys of groups are unique in their view', async () => {
  const add = (id: string, view: string, defaultKey: string | null, name: string) =>
    db.run(`INSERT INTO metric_display_groups VALUES (?, ?, ?, ?, ?, '', '', '')`, [
      id,
      view,
      defaultKey,
      name,
      name,
    ])
  await add('1', 'lab', 'renal', 'kidneys')
  await add('2', 'lab', null, 'kidneys')
  await add('3', 'clinical', null, 'kidneys')
  await expect(add('4', 'lab', null, 'kidneys')).rejects.toThrow(/unique/i)
  await expect(add('5', 'lab', 'renal', 'other')).rejects.toThrow(/unique/i)
  await expect(add('6', 'home', null, 'other')).rejects.toThrow(/check/i)
})
