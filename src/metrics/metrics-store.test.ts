import { afterEach, beforeEach, expect, test } from 'vitest'
import {
  getDashboardData,
  getLabCategoryDetail,
  getLabCategoryOverview,
  getMetricsCategories,
  getMetricsCategoryDetail,
  getTrendData,
  listObservationsForExport,
  listObservedIndicators,
} from '@/metrics/metrics-store'
import { databases } from '@/platform/database'
import type { Database } from '@/platform/database.types'
import { clearCurrentUser, getDb, setCurrentUser } from '@/store/local-db'
import { provideOpeningSteps } from '@/store/opening-steps'
import { simpleOpeningSteps } from '@/store/opening-steps.fixture'

let db: Database

/**
 * Complement twice, creatinine, a test that no indicator is known for, and one antibody as a number and in
 * words, which the person's trend holds together.
 */
const RECORD = `
  INSERT INTO lab_reports (id, server_id, image_uri, report_date, created_at) VALUES
    ('old', 'server-old', 'old.jpg', '2024-01-01', '2024-01-02'),
    ('new', 'server-new', 'new.jpg', '2025-01-01', '2025-01-02');
  INSERT INTO observations (id, indicator_id, indicator_key, indicator_name_zh, display_category,
      value_kind, observed_at, hospital_name, source_report_id) VALUES
    ('c3-new', 'i-c3', 'c3', '补体C3', 'activity', 'numeric', '2025-01-01', '云汀', 'server-new'),
    ('c3-old', 'i-c3', 'c3', '补体C3', 'activity', 'numeric', '2024-01-01', '云汀', 'server-old'),
    ('crea', 'i-crea', 'creatinine', '肌酐', 'renal', 'numeric', '2024-01-01', '禾屿', 'server-old'),
    ('other-new', NULL, NULL, '院内项目', 'renal', 'text', '2025-01-01', '禾屿', 'server-new'),
    ('other-old', NULL, NULL, '院内项目', 'renal', 'text', '2024-01-01', '禾屿', 'server-old'),
    ('dna-words', 'i-dna-1', 'anti_dsdna_qualitative', '抗双链DNA抗体（定性）', 'activity',
      'qualitative', '2025-01-01', '云汀', 'server-new'),
    ('dna-number', 'i-dna-2', 'anti_dsdna_quantitative', '抗双链DNA抗体（定量）', 'activity',
      'numeric', '2024-01-01', '云汀', 'server-old');
  UPDATE observations SET raw_value = '1';
  INSERT INTO user_metric_groups (id, primary_concept_id, display_name, normalized_name,
      knowledge_project_key, created_at, updated_at)
    VALUES ('trend', 'dna-words', ' dsDNA 抗体 (定量) ', '', 'anti_dsdna', '', '');
  INSERT INTO user_metrics (id, concept_id, display_name, normalized_name, value_kind, created_at,
      updated_at)
    SELECT id, id, '', '', value_kind, '', '' FROM observations WHERE id LIKE 'dna-%';
  INSERT INTO user_metric_group_members (id, group_id, concept_id, joined_at, created_at, updated_at)
    SELECT id, 'trend', id, '', '', '' FROM user_metrics;
  INSERT INTO user_metric_memberships (id, metric_id, source_kind, source_observation_id,
      origin_metric_id, assigned_by, created_at, updated_at)
    SELECT id, id, 'core_observation', id, id, '', '', '' FROM user_metrics;`

beforeEach(async () => {
  provideOpeningSteps(simpleOpeningSteps)
  clearCurrentUser()
  await databases.delete('tidewell_metrics-store-test.db')
  setCurrentUser('metrics-store-test')
  db = await getDb()
})

afterEach(() => db.close())

const DSDNA = {
  id: 'anti_dsdna',
  key: 'anti_dsdna_quantitative',
  displayNameZh: 'dsDNA 抗体',
  valueType: 'mixed',
  projectKey: 'anti_dsdna',
}

test('each board shows the newest result of its indicators', async () => {
  await db.exec(RECORD)
  const boards = await getMetricsCategories()
  const shown = boards.map(({ category, indicators, latestDate }) => [
    category,
    latestDate,
    ...indicators.map(({ latest }) => latest.id),
  ])
  expect(shown).toEqual([
    ['activity', '2025-01-01', 'dna-words', 'c3-new'],
    ['renal', '2025-01-01', 'crea', 'other-new'],
    ['blood', null],
    ['inflammation', null],
    ['medication_metabolic', '2024-01-01', 'crea'],
    ['pregnancy', null],
  ])
  expect(boards[0]!.indicators[0]!.indicator).toMatchObject(DSDNA)
  expect(boards[4]!.indicators[0]!.indicator.displayCategory).toBe('medication_metabolic')
})

test('of the results of one day a board tells the one outside its range', async () => {
  await db.exec(`${RECORD}
    UPDATE observations SET observed_at = '2025-01-01', raw_flag = 'H' WHERE id = 'dna-number'`)
  const [activity] = await getMetricsCategories()
  expect(activity!.indicators[0]!.latest.id).toBe('dna-number')
})

test('the older results of an indicator keep their card when the newest goes to another', async () => {
  await db.exec(`${RECORD}
    INSERT INTO user_metric_memberships (id, metric_id, source_kind, source_observation_id,
        origin_metric_id, assigned_by, created_at, updated_at)
      VALUES ('moved', 'dna-number', 'core_observation', 'c3-new', '', '', '', '')`)
  const [activity] = await getMetricsCategories()
  expect(activity!.indicators.map(({ latest }) => latest.id)).toEqual(['dna-words', 'c3-old'])
})

test('lab categories show what has a known indicator', async () => {
  await db.exec(RECORD)
  const categories = await getLabCategoryOverview()
  const shown = categories.map(({ nameZh, observedCount, indicators }) => [
    nameZh,
    observedCount,
    ...indicators.map(({ latest }) => latest.id),
  ])
  expect(shown).toEqual([
    ['血常规', 0],
    ['生化', 1, 'crea'],
    ['炎症免疫', 1, 'c3-new'],
    ['甲功', 0],
    ['自身抗体', 1, 'dna-words'],
    ['其他·体征', 0],
    ['尿常规', 0],
    ['尿蛋白定量', 0],
  ])
})

test('a board and a lab category open to all results, oldest first, with their reports', async () => {
  await db.exec(RECORD)
  const board = await getMetricsCategoryDetail('activity')
  const category = await getLabCategoryDetail('autoantibody')
  const dsdna = category.items[0]!
  expect(board.indicators[0]).toEqual(dsdna)
  expect(dsdna.indicator).toMatchObject({ ...DSDNA, displayCategory: 'activity' })
  expect(dsdna.observations).toMatchObject([
    { id: 'dna-number', reportImageUri: 'old.jpg' },
    { id: 'dna-words', reportImageUri: 'new.jpg' },
  ])
  const borrowed = await getMetricsCategoryDetail('medication_metabolic')
  expect(borrowed.indicators.map(({ indicator }) => indicator.id)).toEqual(['i-crea'])
})

test('two results of one day are both the newest, and the one written last is shown', async () => {
  await db.exec(`
    INSERT INTO observations (id, indicator_id, indicator_name_zh, display_category, observed_at, created_at,
        raw_value)
      VALUES ('b', 'i-c3', '补体C3', 'activity', '2025-01-01', '2', '0.9'),
        ('a', 'i-c3', '补体C3', 'activity', '2025-01-01', '1', '0.8'),
        ('c', 'i-c4', '补体C4', 'activity', '2025-01-01', '1', '0.1'),
        ('d', 'i-c4', '补体C4', 'activity', '2025-01-01', '2', '0.2')`)
  expect(await listObservedIndicators()).toHaveLength(4)
  const [activity] = await getMetricsCategories()
  expect(activity!.indicators).toMatchObject([{ latest: { id: 'b' } }, { latest: { id: 'd' } }])
})

test('a line without a result hides no value before it', async () => {
  await db.exec(`${RECORD}
    INSERT INTO observations (id, indicator_id, indicator_name_zh, display_category, observed_at, raw_value)
      VALUES ('empty', 'i-c3', '补体C3', 'activity', '2025-02-01', ' ')`)
  const [activity] = await getMetricsCategories()
  expect(activity!.indicators.map(({ latest }) => latest.id)).toEqual(['dna-words', 'c3-new'])
  expect(await listObservedIndicators()).toHaveLength(5)
  expect((await getTrendData('i-c3'))?.observations).toHaveLength(2)
})

test('the history of one indicator', async () => {
  await db.exec(RECORD)
  const trend = await getTrendData('i-c3')
  expect(trend?.indicator).toMatchObject({ id: 'i-c3', key: 'c3', displayNameZh: '补体C3' })
  expect(trend?.observations).toMatchObject([
    { id: 'c3-old', reportImageUri: 'old.jpg' },
    { id: 'c3-new', reportImageUri: 'new.jpg' },
  ])
  expect(await getTrendData('i-unknown')).toBeNull()
})

test('the dashboard begins with what was measured most often', async () => {
  await db.exec(RECORD)
  const { topIndicators, recentReports } = await getDashboardData()
  expect(topIndicators).toHaveLength(4)
  expect(topIndicators[0]).toMatchObject({ indicator: { id: 'i-c3' }, latest: { id: 'c3-new' } })
  expect(recentReports).toMatchObject([{ id: 'new', observedAt: '2025-01-01' }, { id: 'old' }])
})

test('an export begins with the results of its first day', async () => {
  await db.exec(RECORD)
  const ids = async (since?: string) => (await listObservationsForExport(since)).map(({ id }) => id)
  expect(await ids('2025-01-01')).toEqual(['c3-new', 'dna-words', 'other-new'])
  expect(await ids()).toHaveLength(7)
})
