/*
 * Runs the migration on small records and reads back the series, trends, sources and rules that it
 * stored. A new record is opened before each test, rows are put straight into the tables as an
 * older record would hold them, and then the migration is called, often a second time with force
 * after the stored rows were changed. The tests pin down what a repeated run must respect: places
 * chosen by the person, series that were merged, and ids that stay the same. The last ones cover
 * clashes, lost concepts and calls that overlap.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Database, SqlValue } from '@/platform/database.types'
import { clearCurrentUser } from '@/store/local-db'
import { runSerializedLocalWrite } from '@/store/write-queue'
import { runUserMetricGroupingMigration as migrate } from '@/user-metrics/older-versions/grouping-migration'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

/**
 * The helpers read this when they are called, so a test that opens another record and assigns it
 * here makes them work on that one.
 */
let db: Database

beforeEach(async () => {
  db = await openNewRecord()
})

type Row = Record<string, SqlValue>

/**
 * Table and column names cannot be bound as parameters and go into the text of the statement; the
 * values are bound. Keys and values of the row come in the same order, so they match up.
 */
async function add(table: string, row: Row) {
  const columns = Object.keys(row)
  await db.run(
    `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`,
    Object.values(row),
  )
}

/** A result of a built-in indicator, which is CRP in mg/L unless the row says otherwise. */
const addResult = (id: string, row: Row = {}) =>
  add('observations', {
    id,
    indicator_id: 'i-crp',
    indicator_key: 'crp',
    indicator_name_zh: 'C反应蛋白',
    observed_at: '2025-01-01',
    normalized_unit: 'mg/L',
    source_report_id: 'report',
    source_report_item_id: `item-${id}`,
    created_at: '2025-01-02',
    ...row,
  })

/**
 * Points to its concept by id without storing it, so a test can leave the concept out and get a
 * result whose concept is lost.
 */
const addOwnResult = (id: string, conceptId: string) =>
  add('user_lab_concept_observations', {
    id,
    concept_id: conceptId,
    source_report_id: 'report',
    report_item_id: `item-${id}`,
    observed_at: '2025-01-01',
    raw_name: 'X',
    created_at: '2025-01-04',
  })

/**
 * The kind and the specimen are in the older wording: the migration turns 'qualitative' into
 * 'ordinal' and '血清' into 'blood'.
 */
const addOwnConcept = (id: string, row: Row = {}) =>
  add('user_lab_concepts', {
    id,
    display_name: '抗体 X',
    normalized_name: '',
    value_kind: 'qualitative',
    specimen_hint: '血清',
    created_at: '2025-01-03',
    ...row,
  })

/**
 * The ids come out the same in each new record, which is why they can be written down here.
 * Another unit gives another id, and so does a missing indicator key.
 */
const CRP_MG_L = 'um-core-1q7qnzl'
const CRP_MG_DL = 'um-core-xd8nkz'
const CRP_WITHOUT_KEY = 'um-core-ysfwr9'

/** By result, the series that it lies in. */
async function readPlaces() {
  // A result with two memberships would show up once, with the later row, so this cannot reveal a
  // double place.
  const rows = await db.all<{ result: string; series: string }>(
    'SELECT source_observation_id AS result, metric_id AS series FROM user_metric_memberships',
  )
  return Object.fromEntries(rows.map(({ result, series }) => [result, series]))
}

/** By series, the trend that it stands in. */
async function readTrends() {
  // The join finds a series by the concept id that the migration gives it, 'concept-' and its own
  // id. Trends made by addTrend use the bare id and do not appear.
  const rows = await db.all<{ series: string; trend: string }>(`
    SELECT link.metric_id AS series, member.group_id AS trend
    FROM user_metric_group_series_links AS link
    JOIN user_metric_group_members AS member
      ON member.group_id = link.group_id AND member.concept_id = 'concept-' || link.metric_id`)
  return Object.fromEntries(rows.map(({ series, trend }) => [series, trend]))
}

test('results get a series for each unit, and one trend for each indicator', async () => {
  await addResult('a')
  await addResult('b', { normalized_unit: 'mg/dL', indicator_id: null })
  await addResult('c', { normalized_unit: null, raw_unit: 'MG / L' })
  await addResult('private', { indicator_id: null, indicator_key: null })
  expect(await migrate()).toBe(true)

  // Result c has just a raw unit, 'MG / L', which is read as mg/L and leads to the series of a.
  // The private result has neither an indicator id nor a key and gets no place.
  expect(await readPlaces()).toEqual({ a: CRP_MG_L, b: CRP_MG_DL, c: CRP_MG_L })
  // Both units share one trend, named after the first series, even though b has no indicator id:
  // the key ties them together.
  const trend = `concept-${CRP_MG_L}`
  expect(await readTrends()).toEqual({ [CRP_MG_L]: trend, [CRP_MG_DL]: trend })
  expect(await db.all('SELECT * FROM user_metric_groups')).toMatchObject([
    {
      id: trend,
      display_name: 'C反应蛋白',
      knowledge_project_key: 'crp',
      created_at: '2025-01-02',
    },
  ])
  expect(await db.first('SELECT * FROM user_metrics')).toMatchObject({
    value_kind: 'numeric',
    origin_kind: 'lab',
    linked_indicator_id: 'i-crp',
    linked_indicator_key: 'crp',
    revision: 0,
  })
  // The key is taken as the source although the indicator id is there too. The unit goes into the
  // context in lower case.
  expect(await db.first('SELECT * FROM user_metric_sources')).toMatchObject({
    id: 'um-source-2hcsl3',
    source_id: 'crp',
    context_key: 'unknown|numeric|mg/l|methodless',
  })
  expect(await db.first('SELECT * FROM user_metric_memberships')).toMatchObject({
    id: 'um-member-joag7o',
    source_report_item_id: 'item-a',
    assigned_by: 'migration',
    needs_review: 0,
  })
})

test('results of own concepts get their series, and the names of the concepts become rules', async () => {
  await addOwnConcept('own')
  await addOwnResult('r', 'own')
  // Shared by both aliases below; the second one replaces the match key.
  const alias = {
    match_key: 'x|blood',
    normalized_alias: 'x',
    value_kind: 'titer',
    source: 'server',
  }
  await add('user_lab_concept_aliases', {
    id: 'alias',
    concept_id: 'own',
    method_raw: ' ELISA',
    ...alias,
  })
  // Its concept does not exist. Such an alias is passed over and the run still succeeds, whereas a
  // result without its concept ends the run.
  await add('user_lab_concept_aliases', {
    id: 'lost',
    concept_id: 'lost',
    ...alias,
    match_key: 'y',
  })
  expect(await migrate()).toBe(true)

  expect(await readPlaces()).toEqual({ r: 'um-concept-19szgsf' })
  expect(await db.all('SELECT * FROM user_metrics')).toMatchObject([
    { normalized_name: '抗体x', value_kind: 'ordinal', specimen_family: 'blood' },
  ])
  // The kind 'titer' becomes 'categorical', and the method loses its space and capitals.
  expect(await db.all('SELECT * FROM user_metric_rules')).toMatchObject([
    {
      id: 'um-rule-yq3byv',
      metric_id: 'um-concept-19szgsf',
      match_key: 'x|blood',
      value_kind: 'categorical',
      method_key: 'elisa',
    },
  ])
})

test('it runs once, and changes nothing when it is run again', async () => {
  await addResult('a')
  await addOwnConcept('own')
  await addOwnResult('r', 'own')
  expect(await migrate()).toBe(true)
  // Empties the outbox, so that whatever the forced run writes for syncing would stand out.
  await db.exec('DELETE FROM record_sync_outbox')
  // The earlier run is recorded as done, so this one returns false. With force it goes through the
  // results again.
  expect(await migrate()).toBe(false)
  expect(await migrate({ force: true })).toBe(true)
  expect(await db.all('SELECT * FROM record_sync_outbox')).toEqual([])

  await addResult('b')
  // Without this mark the migration counts as not yet done, so it runs again without force and
  // places the new result.
  await db.exec("DELETE FROM migration_meta WHERE key = 'user_metric_identity_v4'")
  expect(await migrate()).toBe(true)
  expect(await readPlaces()).toMatchObject({ b: CRP_MG_L })
})

/**
 * Stores a trend with one series under a single id. The key goes to the trend and the indicator id
 * to the series, so a case can offer either as the way to find it.
 */
const addTrend = async (id: string, indicator: { key?: string; id?: string }) => {
  const made = { created_at: '2025', updated_at: '2025' }
  const names = { display_name: id, normalized_name: id }
  await add('user_metric_groups', {
    id,
    primary_concept_id: id,
    knowledge_project_key: indicator.key ?? null,
    ...names,
    ...made,
  })
  await add('user_metric_group_members', {
    id,
    group_id: id,
    concept_id: id,
    joined_at: '2025',
    ...made,
  })
  await add('user_metrics', {
    id,
    concept_id: id,
    linked_indicator_id: indicator.id ?? null,
    value_kind: 'numeric',
    ...names,
    ...made,
  })
}

/**
 * Gives both indicators one project, which is how a reviewed report ties i-hs-crp to i-crp.
 */
const reviewed = (indicatorId: string) => ({
  id: indicatorId,
  indicatorId,
  indicatorProjectKey: 'inflammation',
})

// A new series joins a trend if exactly one fits; with two it gets its own and does not pick. If
// it has a key, a trend of another project does not fit, even with the same indicator id. Without
// a key, the indicator id decides, or the project that a reviewed report gives it.
test.each<
  [what: string, trends: { key?: string; id?: string }[], key: string | null, joins: boolean]
>([
  ['of its project', [{ key: 'crp' }], 'crp', true],
  ['of two of its project', [{ key: 'crp' }, { key: 'crp' }], 'crp', false],
  ['of another project', [{ key: 'esr', id: 'i-crp' }], 'crp', false],
  ['of its indicator', [{ id: 'i-crp' }], null, true],
  ['of an indicator of its project', [{ id: 'i-hs-crp' }], null, true],
  ['of two of its project, without a key', [{ id: 'i-crp' }, { id: 'i-hs-crp' }], null, false],
])('a new series and the trend %s', async (_, trends, key, joins) => {
  for (const [index, trend] of trends.entries()) await addTrend(`trend-${index}`, trend)
  // The id is the one that addResult names as the source report.
  await add('lab_reports', {
    id: 'report',
    review_snapshot_json: JSON.stringify({
      version: 7,
      items: ['i-crp', 'i-hs-crp'].map(reviewed),
    }),
  })
  await addResult('a', { indicator_key: key })
  expect(await migrate()).toBe(true)
  // Without a key the same result leads to a series with another id.
  const series = key ? CRP_MG_L : CRP_WITHOUT_KEY
  expect(await readTrends()).toEqual({ [series]: joins ? 'trend-0' : `concept-${series}` })
})

test('results whose indicator has become known move on, with what brings in new ones', async () => {
  await addResult('a', { indicator_key: null })
  await migrate()
  expect(await readPlaces()).toEqual({ a: CRP_WITHOUT_KEY })
  // The result now has the key that it lacked when it was placed, so a forced run derives another
  // series for it.
  await db.exec("UPDATE observations SET indicator_key = 'crp'")

  expect(await migrate({ force: true })).toBe(true)
  expect(await readPlaces()).toEqual({ a: CRP_MG_L })
  // The old series has lost its last result. It is kept as merged and points to its successor, so
  // references to it can still be followed.
  expect(await db.all('SELECT id, state, merged_into_id AS successor FROM user_metrics')).toEqual([
    { id: CRP_WITHOUT_KEY, state: 'merged', successor: CRP_MG_L },
    { id: CRP_MG_L, state: 'active', successor: null },
  ])
  // The older source now leads to the new series as well. If it still led to the merged one,
  // results that come in with the indicator id alone would go astray.
  expect(await db.all('SELECT source_id, metric_id FROM user_metric_sources')).toEqual([
    { source_id: 'i-crp', metric_id: CRP_MG_L },
    { source_id: 'crp', metric_id: CRP_MG_L },
  ])
})

test('a stored series gets the indicator that it lacks, and its trend the project', async () => {
  await addResult('a')
  await migrate()
  // Takes away what the first run filled in, to stand for a record stored without it.
  await db.exec(`
    UPDATE user_metrics SET linked_indicator_id = NULL, linked_indicator_key = NULL;
    UPDATE user_metric_groups SET knowledge_project_key = NULL`)
  await migrate({ force: true })
  // The tables are joined without a condition. One row comes out because there is one series and
  // one trend.
  expect(
    await db.all(`
      SELECT linked_indicator_id AS id, linked_indicator_key AS key, knowledge_project_key AS project
      FROM user_metrics, user_metric_groups`),
  ).toEqual([{ id: 'i-crp', key: 'crp', project: 'crp' }])
})

test('a series with other values stays, and so do results that the person has placed', async () => {
  await addResult('a', { indicator_key: null })
  await addResult('b', { indicator_key: null })
  await migrate()
  // Both results get the key, but b is marked as placed by the person, so just a may move.
  await db.exec(`
    UPDATE observations SET indicator_key = 'crp';
    UPDATE user_metric_memberships SET assigned_by = 'user_confirmed'
      WHERE source_observation_id = 'b'`)
  await migrate({ force: true })
  expect(await readPlaces()).toEqual({ a: CRP_MG_L, b: CRP_WITHOUT_KEY })
  // The old series still holds b, so it must not be merged away.
  expect(await db.all("SELECT id FROM user_metrics WHERE state <> 'active'")).toEqual([])
})

test('results of a series that the person has merged are placed where it went', async () => {
  await addResult('a')
  await addResult('b', { normalized_unit: 'mg/dL' })
  await migrate()
  // Marks the series as merged but leaves the membership of b where it is, so the forced run has
  // to move it.
  await db.run("UPDATE user_metrics SET state = 'merged', merged_into_id = ? WHERE id = ?", [
    CRP_MG_L,
    CRP_MG_DL,
  ])
  await addResult('c', { normalized_unit: 'mg/dL' })
  await migrate({ force: true })
  // Both b, which was placed before the merge, and c, which came after it, end up in the
  // successor.
  expect(await readPlaces()).toEqual({ a: CRP_MG_L, b: CRP_MG_L, c: CRP_MG_L })
})

test('a result that a save has placed needs no series besides', async () => {
  await addOwnConcept('own')
  await addOwnResult('r', 'own')
  // The membership names a series that is not stored. The result still counts as placed, so the
  // migration makes no series for its concept.
  await add('user_metric_memberships', {
    id: 'placed',
    metric_id: 'of-the-report',
    source_kind: 'user_concept_observation',
    source_observation_id: 'r',
    origin_metric_id: 'of-the-report',
    assigned_by: 'new_metric',
    created_at: '',
    updated_at: '',
  })
  expect(await migrate()).toBe(true)
  expect(await db.all('SELECT * FROM user_metrics')).toEqual([])
})

test('two results whose ids have one hash both get their place', async () => {
  // Both ids give the same hash, and the ids of memberships are derived in that way. The second
  // result must get a place of its own and not be taken for the first.
  await addResult('msm0lgo')
  await addResult('ml95r7s')
  expect(await migrate()).toBe(true)
  expect(await readPlaces()).toEqual({ msm0lgo: CRP_MG_L, ml95r7s: CRP_MG_L })
})

test('a result of a lost concept ends it without a change, until the concept is there', async () => {
  await addOwnResult('r', 'own')
  // This result could be placed on its own. That no series is stored shows that the run is all or
  // nothing.
  await addResult('a', { indicator_key: 'esr' })
  expect(await migrate()).toBe(false)
  expect(await db.all('SELECT * FROM user_metrics')).toEqual([])
  await addOwnConcept('own')
  // Runs without force, so the failed run was not recorded as done.
  expect(await migrate()).toBe(true)
})

test('the place of a deleted result keeps no other from its own', async () => {
  await addResult('deleted')
  await migrate()
  await db.exec('DELETE FROM observations')
  await addResult('a')
  expect(await migrate({ force: true })).toBe(true)
  // Asks just for the new result and leaves open whether the place of the deleted one remains.
  expect(await readPlaces()).toHaveProperty('a')
})

test('who asks meanwhile gets the outcome of the run, and another account its own run', async () => {
  await addResult('a')
  // The second call comes while the first is under way, and both report success.
  expect(await Promise.all([migrate(), migrate({ force: true })])).toEqual([true, true])

  // Not awaited, so that the migration is asked for while the user is still there, but gets its
  // turn after the user has been cleared. It then ends with false.
  void runSerializedLocalWrite(async () => clearCurrentUser())
  const late = migrate({ force: true })
  expect(await late).toBe(false)
  db = await openNewRecord()
  // The new account has its own record of what is done, so the outcome of the earlier run does not
  // hold it back.
  expect(await migrate()).toBe(true)
})
