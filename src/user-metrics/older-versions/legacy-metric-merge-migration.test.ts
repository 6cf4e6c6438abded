import { afterEach, beforeEach, expect, test } from 'vitest'
import { databases } from '@/platform/database'
import type { Database, Sql } from '@/platform/database.types'
import { USER_METRICS_SCHEMA } from '@/store/schema/user-metrics-schema'
import { migrateLegacyPhysicalUserMetricGroups as migrate } from '@/user-metrics/older-versions/legacy-metric-merge-migration'

const NAME = 'legacy-metric-merges-test.db'

let db: Database

beforeEach(async () => {
  await databases.delete(NAME)
  db = await databases.open(NAME)
  await db.exec(USER_METRICS_SCHEMA)
})

afterEach(() => db.close())

/** A trend with one series of the same name, which holds one result, one source and one rule. */
async function addTrend(name: string, unit: string | null, valueKind = 'numeric') {
  await db.exec(`
    INSERT INTO user_metric_concepts (id, display_name, normalized_name, created_at, updated_at)
      VALUES ('concept-${name}', '${name}', '${name}', 'made', 'made');
    INSERT INTO user_metric_groups
        (id, primary_concept_id, display_name, normalized_name, created_at, updated_at)
      VALUES ('concept-${name}', 'concept-${name}', '${name}', '${name}', 'made', 'made');
    INSERT INTO user_metric_group_members
        (id, group_id, concept_id, joined_at, created_at, updated_at)
      VALUES ('member-${name}', 'concept-${name}', 'concept-${name}', 'made', 'made', 'made');
    INSERT INTO user_metrics
        (id, concept_id, display_name, normalized_name, value_kind, method_keys_json, created_at, updated_at)
      VALUES ('${name}', 'concept-${name}', '${name}', '${name}', '${valueKind}', '["a"]', 'made', 'made');
    INSERT INTO user_metric_group_series_links
        (id, group_id, metric_id, anchor_metric_id, created_at, updated_at)
      VALUES ('series-link-${name}', 'concept-${name}', '${name}', '${name}', 'made', 'made');
    INSERT INTO user_metric_memberships (id, metric_id, source_kind, source_observation_id,
        origin_metric_id, assigned_by, needs_review, created_at, updated_at)
      VALUES ('result-${name}', '${name}', 'core_observation', '${name}', '${name}', 'migration', 1,
        'made', 'made');
    INSERT INTO user_metric_sources
        (id, metric_id, source_kind, source_id, context_key, created_at, updated_at)
      VALUES ('source-${name}', '${name}', 'core_indicator', '${name}', '', 'made', 'made');
    INSERT INTO user_metric_rules (id, metric_id, match_key, normalized_alias, value_kind, source,
        created_at, updated_at)
      VALUES ('rule-${name}', '${name}', '${name}', '${name}', 'numeric', 'user_confirmed',
        'made', 'made');`)
  await db.run('UPDATE user_metrics SET standard_unit_raw = ? WHERE id = ?', [unit, name])
}

interface Join {
  source: string
  target: string
  at: string
  /** What turns a value of the source's series into one of the target's. */
  conversion?: [fromUnit: string, toUnit: string, multiplier: number, offset: number]
}

/** Joins two trends as earlier versions did: the series of the source is merged into the target's. */
async function joinByMerging({ source, target, at, conversion }: Join) {
  const concepts = await db.all(
    `SELECT id, display_name AS displayName, normalized_name AS normalizedName, revision,
        created_at AS createdAt, updated_at AS updatedAt
      FROM user_metric_concepts WHERE id IN (?, ?)`,
    [`concept-${source}`, `concept-${target}`],
  )
  const metrics = await db.all<{ methodKeys: string }>(
    `SELECT id, concept_id AS conceptId, display_name AS displayName,
        standard_unit_raw AS standardUnitRaw, specimen_family AS specimenFamily,
        method_keys_json AS methodKeys, state, merged_into_id AS mergedIntoId, revision,
        updated_at AS updatedAt
      FROM user_metrics WHERE id IN (?, ?)`,
    [source, target],
  )
  const memberships = await db.all<{ needsReview: number }>(
    `SELECT id, metric_id AS metricId, assigned_by AS assignedBy, rule_id AS ruleId,
        operation_id AS operationId, needs_review AS needsReview
      FROM user_metric_memberships WHERE metric_id = ?`,
    [source],
  )
  const linksOf = (table: string) =>
    db.all(`SELECT id, metric_id AS metricId FROM ${table} WHERE metric_id = ?`, [source])
  const [fromUnit, toUnit, multiplier, offset] = conversion ?? []
  const ids = { sourceMetricId: source, targetMetricId: target, indicatorId: `by-${source}` }
  const payload = {
    sourceConceptId: `concept-${source}`,
    targetConceptId: `concept-${target}`,
    conceptBefore: concepts,
    metricBefore: metrics.map((metric) => ({
      ...metric,
      methodKeys: JSON.parse(metric.methodKeys),
    })),
    groupBefore: [],
    membershipBefore: memberships.map((one) => ({ ...one, needsReview: one.needsReview === 1 })),
    sourceMetricLinksBefore: await linksOf('user_metric_sources'),
    ruleMetricLinksBefore: await linksOf('user_metric_rules'),
    mergePairs: [{ absorbedMetricId: source, survivorMetricId: target }],
    unitConversions: conversion ? [{ ...ids, fromUnit, toUnit, multiplier, offset }] : [],
  }
  const operation = `join-${source}-${target}`
  await db.run(
    `INSERT INTO user_metric_operations (id, type, payload_json, created_at)
      VALUES (?, 'group', ?, ?)`,
    [operation, JSON.stringify(payload), at],
  )
  await db.exec(`
    UPDATE user_metric_concepts
      SET display_name = '${source} and ${target}', revision = revision + 1, updated_at = '${at}'
      WHERE id = 'concept-${target}';
    UPDATE user_metrics SET concept_id = 'concept-${target}', revision = revision + 1, updated_at = '${at}',
      method_keys_json = '["a","b"]' WHERE id IN ('${source}', '${target}');
    UPDATE user_metrics SET state = 'merged', merged_into_id = '${target}' WHERE id = '${source}';
    UPDATE user_metric_memberships SET metric_id = '${target}', assigned_by = 'merge', needs_review = 0,
      operation_id = '${operation}' WHERE metric_id = '${source}';
    UPDATE user_metric_sources SET metric_id = '${target}' WHERE metric_id = '${source}';
    UPDATE user_metric_rules SET metric_id = '${target}' WHERE metric_id = '${source}';`)
}

/** All that a merge changes and that is back when it has been taken apart. */
async function readMergedRows(sql: Sql) {
  return {
    concepts: await sql.all('SELECT * FROM user_metric_concepts ORDER BY id'),
    metrics: await sql.all('SELECT * FROM user_metrics ORDER BY id'),
    memberships: await sql.all('SELECT * FROM user_metric_memberships ORDER BY id'),
    sources: await sql.all('SELECT id, metric_id FROM user_metric_sources ORDER BY id'),
    rules: await sql.all('SELECT id, metric_id FROM user_metric_rules ORDER BY id'),
  }
}

const readMembers = () =>
  db.all('SELECT concept_id, group_id, joined_at FROM user_metric_group_members ORDER BY 1')

const readAnchors = () =>
  db.all(`
    SELECT metric_id, group_id, anchor_metric_id, conversion_indicator_id AS by,
      conversion_from_unit || '>' || conversion_to_unit AS units,
      conversion_multiplier AS multiplier, conversion_offset AS offset
    FROM user_metric_group_series_links ORDER BY 1`)

async function setMetric(id: string, column: string, value: string) {
  await db.run(`UPDATE user_metrics SET ${column} = ?, revision = revision + 1 WHERE id = ?`, [
    value,
    id,
  ])
}

test('merged series get their rows back and are drawn on one line of one group', async () => {
  await addTrend('x', 'g/L')
  await addTrend('y', 'mg/dL')
  await addTrend('z', 'mg/L')
  const before = await readMergedRows(db)
  await joinByMerging({ source: 'x', target: 'y', at: '1', conversion: ['g/L', 'mg/dL', 3, 1] })
  await joinByMerging({ source: 'y', target: 'z', at: '2', conversion: ['mg/dL', 'mg/L', 2, 5] })

  expect(await migrate(db)).toBe(1)
  expect(await readMergedRows(db)).toEqual(before)
  expect(await readMembers()).toEqual([
    { concept_id: 'concept-x', group_id: 'concept-z', joined_at: '2' },
    { concept_id: 'concept-y', group_id: 'concept-z', joined_at: '2' },
    { concept_id: 'concept-z', group_id: 'concept-z', joined_at: 'made' },
  ])
  const inGroup = { group_id: 'concept-z', anchor_metric_id: 'z' }
  const none = { by: null, units: null, multiplier: null, offset: null }
  expect(await readAnchors()).toEqual([
    { metric_id: 'x', ...inGroup, by: 'by-y', units: 'g/L>mg/L', multiplier: 6, offset: 7 },
    { metric_id: 'y', ...inGroup, by: 'by-y', units: 'mg/dL>mg/L', multiplier: 2, offset: 5 },
    { metric_id: 'z', ...inGroup, ...none },
  ])
  expect(
    await db.first("SELECT display_name, revision FROM user_metric_groups WHERE id = 'concept-z'"),
  ).toEqual({ display_name: 'y and z', revision: 2 })

  const { revision } = db
  expect(await migrate(db)).toBe(0)
  expect(db.revision).toBe(revision)
})

test.each<
  [
    what: string,
    units: [string | null, string | null],
    conversion: Join['conversion'],
    kind: string,
    anchor: string,
  ]
>([
  ['one unit written in two ways', ['×10⁹/L', '10^9/L'], undefined, 'numeric', 'y'],
  ['units without a conversion', ['mmol/L', 'mg/dL'], undefined, 'numeric', 'x'],
  ['a conversion with an offset of zero', ['g', 'mg'], ['g', 'mg', 1000, 0], 'numeric', 'y'],
  ['grades in different units', ['IU', null], undefined, 'ordinal', 'y'],
])('the line of a series with %s', async (_, units, conversion, kind, anchor) => {
  await addTrend('x', units[0], kind)
  await addTrend('y', units[1], kind)
  await joinByMerging({ source: 'x', target: 'y', at: '1', conversion })
  await migrate(db)
  expect(await readAnchors()).toMatchObject([
    {
      anchor_metric_id: anchor,
      multiplier: conversion?.[2] ?? null,
      offset: conversion?.[3] ?? null,
    },
    { anchor_metric_id: 'y', multiplier: null },
  ])
})

test('a merge within one unit needs no conversion on the way to another', async () => {
  await addTrend('x', 'mg')
  await addTrend('y', 'mg')
  await addTrend('z', 'g')
  await joinByMerging({ source: 'x', target: 'y', at: '1' })
  await joinByMerging({ source: 'y', target: 'z', at: '2', conversion: ['mg', 'g', 0.001, 0] })
  await migrate(db)
  expect(await readAnchors()).toMatchObject([
    { anchor_metric_id: 'z', multiplier: 0.001 },
    { anchor_metric_id: 'z', multiplier: 0.001 },
    { anchor_metric_id: 'z', multiplier: null },
  ])
})

test('trends joined to one and the same become one group, others one of their own', async () => {
  for (const name of ['a', 'b', 'c', 'd', 'e']) await addTrend(name, 'g')
  await joinByMerging({ source: 'a', target: 'b', at: '1' })
  await joinByMerging({ source: 'd', target: 'e', at: '2' })
  await joinByMerging({ source: 'c', target: 'b', at: '3' })
  expect(await migrate(db)).toBe(2)
  expect((await readMembers()).map((member) => Object.values(member)[1])).toEqual([
    'concept-b',
    'concept-b',
    'concept-b',
    'concept-e',
    'concept-e',
  ])
})

test('what has changed since the merge keeps its change', async () => {
  for (const name of ['x', 'y', 'elsewhere']) await addTrend(name, 'g')
  await joinByMerging({ source: 'x', target: 'y', at: '1' })
  await setMetric('y', 'display_name', 'renamed')
  await db.exec(`
    UPDATE user_metric_memberships SET metric_id = 'elsewhere', operation_id = 'reassign'
      WHERE id = 'result-x';
    UPDATE user_metric_rules SET metric_id = 'elsewhere' WHERE id = 'rule-x';`)

  expect(await migrate(db)).toBe(1)
  expect(await db.all('SELECT id, display_name, state FROM user_metrics ORDER BY id')).toEqual([
    { id: 'elsewhere', display_name: 'elsewhere', state: 'active' },
    { id: 'x', display_name: 'x', state: 'active' },
    { id: 'y', display_name: 'renamed', state: 'active' },
  ])
  const { memberships, sources, rules } = await readMergedRows(db)
  expect(memberships).toContainEqual(
    expect.objectContaining({ id: 'result-x', metric_id: 'elsewhere', operation_id: 'reassign' }),
  )
  expect(rules).toContainEqual({ id: 'rule-x', metric_id: 'elsewhere' })
  expect(sources).toContainEqual({ id: 'source-x', metric_id: 'x' })
})

test('a group that the person takes apart or merges anew is left alone ever after', async () => {
  await addTrend('x', 'g')
  await addTrend('y', 'g')
  await joinByMerging({ source: 'x', target: 'y', at: '1' })
  await migrate(db)
  await db.exec(`
    UPDATE user_metric_group_members SET group_id = concept_id;
    UPDATE user_metrics SET state = 'merged', merged_into_id = 'y' WHERE id = 'x';`)
  const { revision } = db
  expect(await migrate(db)).toBe(0)
  expect(db.revision).toBe(revision)
})

test.each([
  [
    'already grouped by an earlier version',
    "UPDATE user_metric_group_members SET group_id = 'concept-y'",
  ],
  ['no longer merged', "UPDATE user_metrics SET state = 'active', merged_into_id = NULL"],
])('series %s keep their rows, also when they are merged anew', async (_, change) => {
  await addTrend('x', 'g')
  await addTrend('y', 'g')
  await joinByMerging({ source: 'x', target: 'y', at: '1' })
  await db.exec(change)
  const before = [await readMergedRows(db), await readMembers(), await readAnchors()]
  expect(await migrate(db)).toBe(0)
  expect([await readMergedRows(db), await readMembers(), await readAnchors()]).toEqual(before)

  await db.exec(`
    UPDATE user_metric_group_members SET group_id = concept_id;
    UPDATE user_metrics SET state = 'merged', merged_into_id = 'y' WHERE id = 'x';`)
  expect(await migrate(db)).toBe(0)
})

test.each([
  [
    'made where it is missing',
    "DELETE FROM user_metric_groups WHERE id = 'concept-y'",
    'concept-y',
  ],
  [
    'the one that the trend belongs to now',
    `UPDATE user_metric_group_members SET group_id = 'concept-other' WHERE id = 'member-y'`,
    'concept-other',
  ],
])('the group is %s', async (_, change, groupId) => {
  for (const name of ['other', 'x', 'y']) await addTrend(name, 'g')
  await joinByMerging({ source: 'x', target: 'y', at: '1' })
  await db.exec(change)
  expect(await migrate(db)).toBe(1)
  expect(await readMembers()).toMatchObject([
    { group_id: 'concept-other' },
    { group_id: groupId },
    { group_id: groupId },
  ])
  expect(
    await db.all('SELECT display_name FROM user_metric_groups WHERE id = ?', [groupId]),
  ).toEqual([{ display_name: groupId === 'concept-y' ? 'x and y' : 'other' }])
})

test('joins without merged series, damaged ones and those of a lost trend are passed over', async () => {
  await addTrend('x', 'g')
  await addTrend('y', 'g')
  await joinByMerging({ source: 'x', target: 'y', at: '1' })
  const { payload_json: payload } = (await db.first<{ payload_json: string }>(
    'SELECT payload_json FROM user_metric_operations',
  ))!
  const change = async (json: string) => {
    await db.run('UPDATE user_metric_operations SET payload_json = ?', [json])
    return migrate(db)
  }
  expect(await change('')).toBe(0)
  expect(await change('null')).toBe(0)
  expect(await change(payload.replace('"groupBefore":[]', '"groupBefore":[{"id":"g"}]'))).toBe(0)
  expect(await change(payload.replaceAll('concept-y', 'lost'))).toBe(0)

  // One image can't be written: its series stays merged, and so does what lies in it.
  expect(
    await change(payload.replace('"displayName":"x","standard', '"displayName":null,"standard')),
  ).toBe(1)
  const { metrics, memberships } = await readMergedRows(db)
  expect(metrics).toMatchObject([{ state: 'merged', merged_into_id: 'y' }, { state: 'active' }])
  expect(memberships).toMatchObject([{ metric_id: 'y' }, { metric_id: 'y' }])
})

test('each group is made whole or not at all', async () => {
  for (const name of ['a', 'b', 'c', 'd']) await addTrend(name, 'g')
  await joinByMerging({ source: 'a', target: 'b', at: '1' })
  await joinByMerging({ source: 'c', target: 'd', at: '2' })
  await db.exec(`
    CREATE TRIGGER failure BEFORE UPDATE ON user_metric_group_series_links
    WHEN NEW.metric_id = 'd' BEGIN SELECT raise(ABORT, 'failure'); END`)
  await expect(migrate(db)).rejects.toThrow('failure')
  expect(await db.all("SELECT id FROM user_metrics WHERE state = 'merged'")).toEqual([{ id: 'c' }])
  await db.exec('DROP TRIGGER failure')
  expect(await db.transaction(migrate)).toBe(1)
  expect(await db.all("SELECT id FROM user_metrics WHERE state = 'merged'")).toEqual([])
})
