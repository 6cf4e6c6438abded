import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { classifyMetricMergeIssue, loadMetricMergePreview } from '@/metrics/manage/merge-preview'
import { getUserMetricConceptGroupingOption } from '@/user-metrics/metric-listings'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import { createUserMetric, planUserMetricConceptGrouping } from '@/user-metrics/repository'

const weigh = (displayName: string) =>
  createUserMetric({
    displayName,
    valueKind: 'numeric',
    standardUnitRaw: 'kg',
    referenceLow: null,
    referenceHigh: null,
  })

const steps = {
  getOption: vi.fn(getUserMetricConceptGroupingOption),
  plan: planUserMetricConceptGrouping,
  assertActive: () => {},
}
beforeEach(async () => {
  await openNewRecord()
})
afterEach(() => void steps.getOption.mockReset())

test('a preview is read a second time before the person hears of a failure', async () => {
  const { conceptId: primary } = await weigh('晨重')
  const { id: incoming } = await weigh('体重')
  const load = () => loadMetricMergePreview(`group:${primary}`, `metric:${incoming}`, steps)

  steps.getOption.mockRejectedValueOnce(new Error('disk I/O error'))
  const { source, selected } = await load()
  expect(source.concept.displayName).toBe('晨重')
  expect(selected).toMatchObject({
    concept: { displayName: '体重' },
    plan: { blockedCode: null, mergePairs: [{ absorbedMetricId: incoming }] },
  })
  steps.getOption.mockRejectedValue(new Error('disk I/O error'))
  await expect(load()).rejects.toThrow('disk I/O error')
})

test.each([
  ['group:gone', 'group:gone', 'unavailable'],
  ['group:gone', undefined, 'unavailable'],
])('%s and %s say at once that they are %s', async (primary, incoming, issue) => {
  const failure = await loadMetricMergePreview(primary, incoming, steps).catch((error) => error)
  expect(classifyMetricMergeIssue(failure)).toBe(issue)
  expect(steps.getOption.mock.calls.length).toBeLessThanOrEqual(2)
})

test('a trend can not be joined to itself, and whoever left hears nothing', async () => {
  const { conceptId } = await weigh('体重')
  const load = (assertActive = () => {}) =>
    loadMetricMergePreview(`group:${conceptId}`, `concept:${conceptId}`, {
      ...steps,
      assertActive,
    }).catch(classifyMetricMergeIssue)
  expect(await load()).toBe('alreadyTogether')
  let checks = 0
  const leave = () => {
    checks += 1
    if (checks > 2) throw new Error('MERGE_PREVIEW_CANCELLED')
  }
  expect(await load(leave)).toBe('cancelled')
})
