import { expect, test } from 'vitest'
import { getLocalIndicatorByKey } from '@/indicators/indicator-search'
import { applyCoreIndicatorChoice, reportAssociation } from '@/reports/report-associations'
import type { ReportItem } from '@/results/report-item'

const line: ReportItem = {
  id: 'line',
  reportId: 'report',
  rawName: '补体 C3',
  verificationStatus: 'verified',
  indicator: { key: 'wbc', projectKey: 'blood_count' },
}

test('a line that says nothing belongs to the trend of its indicator', () => {
  expect(reportAssociation(line)).toEqual({
    indicatorId: null,
    indicatorKey: 'wbc',
    indicatorProjectKey: 'blood_count',
    indicator: line.indicator,
    canonicalName: null,
    matchReason: null,
    matchConfidence: null,
    isPreferredForCoreTrend: true,
    trendAssignmentMode: 'automatic',
    trendTargetMetricId: null,
    trendTargetGroupId: null,
    trendTargetStableKey: null,
    trendNewMetricName: null,
  })
})

test('a chosen indicator takes the place of what was chosen or suggested before', () => {
  const earlier: ReportItem = {
    ...line,
    indicatorId: 'stored',
    isPreferredForCoreTrend: false,
    trendAssignmentMode: 'existing',
    trendTargetMetricId: 'metric',
    trendSuggestionMetricId: 'suggested',
  }
  const choice = getLocalIndicatorByKey('c3')!
  const chosen = applyCoreIndicatorChoice(earlier, choice)
  expect(chosen).toMatchObject({
    rawName: '补体 C3',
    indicatorId: null,
    indicatorKey: 'c3',
    indicator: { key: 'c3', displayNameZh: choice.displayNameZh },
    matchReason: '[user_selected]',
    isPreferredForCoreTrend: true,
    trendAssignmentMode: 'automatic',
    trendTargetMetricId: null,
    trendSuggestionMetricId: null,
  })
  const stored = applyCoreIndicatorChoice(line, { indicatorId: 'stored', key: 'c3' })
  expect(stored.indicatorId).toBe('stored')
})
