import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { classifyMetricMergeIssue, loadMetricMergePreview } from '@/metrics/manage/merge-preview'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import { createUserMetric, loadUserMetricRepositorySnapshot } from '@/user-metrics/repository'

const weigh = (displayName: string) =>
  createUserMetric({
    displayName,
    valueKind: 'numeric',
    standardUnitRaw: 'kg',
    referenceLow: null,
    referenceHigh: null,
  })

const loadSnapshot = vi.fn(loadUserMetricRepositorySnapshot)
const load = (primary?: string, incoming?: string, assertActive = () => {}) =>
  loadMetricMergePreview(primary, incoming, assertActive, loadSnapshot)

beforeEach(async () => {
  await openNewRecord()
})
afterEach(() => void loadSnapshot.mockReset())

test('a preview is read a second time before the person hears of a failure', async () => {
  const { conceptId: primary } = await weigh('晨重')
  const { id: incoming } = await weigh('体重')
  const names = [`group:${primary}`, `metric:${incoming}`]

  loadSnapshot.mockRejectedValueOnce(new Error('disk I/O error'))
  const { source, selected } = await load(...names)
  expect(source.concept.displayName).toBe('晨重')
  expect(selected).toMatchObject({
    concept: { displayName: '体重' },
    plan: { blockedCode: null, mergePairs: [{ absorbedMetricId: incoming }] },
  })
  loadSnapshot.mockRejectedValue(new Error('disk I/O error'))
  await expect(load(...names)).rejects.toThrow('disk I/O error')
})

test.each([
  ['group:gone', 'group:gone', 'unavailable'],
  ['group:gone', undefined, 'unavailable'],
])('%s and %s say at once that they are %s', async (primary, incoming, issue) => {
  const failure = await load(primary, incoming).catch((error) => error)
  expect(classifyMetricMergeIssue(failure)).toBe(issue)
  expect(loadSnapshot.mock.calls.length).toBeLessThan(2)
})

test('a trend can not be joined to itself, and whoever left hears nothing', async () => {
  const { conceptId } = await weigh('体重')
  const tryToJoin = (assertActive?: () => void) =>
    load(`group:${conceptId}`, `concept:${conceptId}`, assertActive).catch(classifyMetricMergeIssue)
  expect(await tryToJoin()).toBe('alreadyTogether')
  let checks = 0
  const leave = () => {
    checks += 1
    if (checks > 1) throw new Error('MERGE_PREVIEW_CANCELLED')
  }
  expect(await tryToJoin(leave)).toBe('cancelled')
})
