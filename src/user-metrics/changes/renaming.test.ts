import { expect, test } from 'vitest'
import { removeUserMetricRule } from '@/user-metrics/changes/remembered-rules'
import { renameUserMetric, renameUserMetricConcept } from '@/user-metrics/changes/renaming'
import { change, snapshotOf } from '@/user-metrics/snapshot.fixture'

const start = snapshotOf([
  { id: 'c3', rules: [{ id: 'rule' }] },
  { id: 'joined', groupId: 'c3' },
  { id: 'old', metric: { state: 'merged', mergedIntoId: 'c3' } },
])
const renamed = { displayName: 'C3 补体', normalizedName: 'c3补体', revision: 2 }

test('a series is renamed', () => {
  const { snapshot } = change(start, renameUserMetric('c3', ' C3 补体 '))
  expect(snapshot.metrics[0]).toMatchObject(renamed)
  expect(snapshot.operations).toMatchObject([
    { type: 'rename', sourceMetricId: 'c3', payload: { sourceBefore: { displayName: 'c3' } } },
  ])
  expect(() => change(start, renameUserMetric('old', 'C3'))).toThrow('USER_METRIC_NOT_ACTIVE')
})

test('a trend is renamed by its id, or else by that of a concept in it', () => {
  const rename = (id: string, name = 'C3 补体') => change(start, renameUserMetricConcept(id, name))
  expect(rename('joined').snapshot.groups).toMatchObject([{}, renamed, {}])
  const groups = start.groups.filter(({ id }) => id !== 'joined')
  const { snapshot } = change({ ...start, groups }, renameUserMetricConcept('joined', 'C3 补体'))
  expect(snapshot).toMatchObject({
    groups: [renamed, {}],
    concepts: start.concepts,
    operations: [
      { type: 'rename', payload: { sourceConceptId: 'joined', groupBefore: [groups[0]] } },
    ],
  })
  expect(() => rename('none')).toThrow('USER_METRIC_GROUP_NOT_FOUND')
  expect(() => rename('c3', ' ')).toThrow('USER_METRIC_NAME_REQUIRED')
})

test('a rule that is removed stays as a disabled one', () => {
  const { snapshot } = change(start, removeUserMetricRule('rule'))
  expect(snapshot).toMatchObject({
    rules: [{ id: 'rule', disabledAt: snapshot.operations[0]!.createdAt }],
    operations: [{ type: 'remove_rule', sourceMetricId: 'c3', payload: { ruleIds: ['rule'] } }],
  })
  expect(() => change(start, removeUserMetricRule('none'))).toThrow('USER_METRIC_RULE_NOT_FOUND')
})
