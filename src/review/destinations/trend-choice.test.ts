import { expect, test } from 'vitest'
import { RequestFailure } from '@/account/api-client'
import type { ReportItem } from '@/results/report-item'
import { currentTrendChoice, trendAssignmentErrorCode } from '@/review/destinations/trend-choice'

const item: ReportItem = { id: '1', reportId: 'r', rawName: 'C3', verificationStatus: 'verified' }

test('a choice without what it chose is none', () => {
  const chosen = { trendTargetMetricId: 'metric-1', trendTargetGroupId: 'group-1' }
  expect(currentTrendChoice({ ...item, trendAssignmentMode: 'existing', ...chosen })).toEqual({
    mode: 'existing',
    targetMetricId: 'metric-1',
    targetGroupId: 'group-1',
    targetStableKey: null,
  })
  expect(
    currentTrendChoice({ ...item, trendAssignmentMode: 'new', trendNewMetricName: 'C3' }),
  ).toEqual({ mode: 'new', newMetricName: 'C3' })
  for (const mode of [null, 'automatic', 'existing', 'new'] as const) {
    const without = { ...item, trendAssignmentMode: mode, trendNewMetricName: '' }
    expect(currentTrendChoice(without)).toEqual({ mode: 'automatic' })
  }
})

test('the code of a failure is what the service says, or else its own message', () => {
  const config = { method: 'PUT' as const, url: '', timeout: 0 }
  const refusal = (message: unknown) =>
    new RequestFailure('Request failed', config, { status: 400, headers: {}, data: { message } })
  const failures = [refusal(['FIRST', 'SECOND']), refusal([]), refusal('ONE'), refusal(undefined)]
  expect([...failures, new Error('OWN'), 'thrown'].map(trendAssignmentErrorCode)).toEqual([
    'FIRST',
    null,
    'ONE',
    'Request failed',
    'OWN',
    null,
  ])
})
