import { expect, test } from 'vitest'
import { joinRecords } from '@/backup-sync/snapshots/joined-records'
import { emptyTables } from '@/backup-sync/snapshots/read-snapshot'
import type { BackupRows } from '@/backup-sync/snapshots/snapshot-format'

const keys = new Map([
  ['daily_checkins', [['id'], ['date']]],
  ['user_lab_concepts', [['id'], ['server_concept_id']]],
  ['user_lab_concept_observations', [['id'], ['report_item_id']]],
  ['user_metric_memberships', [['id'], ['source_kind', 'source_observation_id']]],
])

const join = (copy: Partial<BackupRows>, written: Partial<BackupRows>) =>
  joinRecords({ ...emptyTables(), ...copy }, { ...emptyTables(), ...written }, keys)

test('a day that both know keeps what either says', () => {
  const day = { date: '2026-01-05', symptoms: '{"mood":2}', medications: '[]' }
  const { daily_checkins: days } = join(
    { daily_checkins: [{ ...day, id: 'a', note: '早上', updated_at: '2026-01-05T08' }] },
    {
      daily_checkins: [
        { ...day, id: 'b', note: '晚上', symptoms: '{"pain":1}', updated_at: '2026-01-05T20' },
        { ...day, id: 'c', date: '2026-01-06', note: null },
      ],
    },
  )
  expect(days).toMatchObject([{ id: 'a', note: '早上\n晚上' }, { id: 'c' }])
  expect(JSON.parse(String(days[0]!.symptoms))).toEqual({ mood: 2, pain: 1 })
})

test('what belonged to a row that has another id in the copy follows it', () => {
  const concept = { server_concept_id: 'iron' }
  const joined = join(
    {
      user_lab_concepts: [{ id: 'a', ...concept }],
      user_lab_concept_observations: [{ id: 'oa', concept_id: 'a', report_item_id: '1' }],
    },
    {
      user_lab_concepts: [{ id: 'b', ...concept }],
      user_lab_concept_observations: [
        { id: 'ob', concept_id: 'b', report_item_id: '1' },
        { id: 'oc', concept_id: 'b', report_item_id: '2' },
      ],
      user_metric_memberships: [{ id: 'm', source_kind: 'own', source_observation_id: 'ob' }],
    },
  )
  expect(joined.user_lab_concepts).toEqual([{ id: 'a', ...concept }])
  expect(joined.user_lab_concept_observations).toEqual([
    { id: 'oa', concept_id: 'a', report_item_id: '1' },
    { id: 'oc', concept_id: 'a', report_item_id: '2' },
  ])
  expect(joined.user_metric_memberships).toMatchObject([{ source_observation_id: 'oa' }])
})
