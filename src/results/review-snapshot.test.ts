import { expect, test } from 'vitest'
import type { ReportItem } from '@/results/report-item'
import {
  createReportReviewSnapshot,
  parseReportReviewSnapshot,
  snapshotItemToReportItem,
} from '@/results/review-snapshot'

const LINE: ReportItem = {
  id: 'item-1',
  reportId: 'report-1',
  rawName: 'CRP',
  resultRaw: '0',
  resultNumeric: 0,
  verificationStatus: 'verified',
  indicator: { key: 'crp', projectKey: 'crp_project' },
}
const FILLED_IN = {
  indicatorKey: 'crp',
  indicatorProjectKey: 'crp_project',
  specimenHint: null,
  trendSuggestionConfidence: null,
  isPreferredForCoreTrend: true,
  trendAssignmentMode: 'automatic',
}

test('what was reviewed reads back as it was saved', () => {
  const decided: ReportItem = {
    ...LINE,
    indicatorKey: 'hs_crp',
    isPreferredForCoreTrend: false,
    trendAssignmentMode: 'existing',
    trendTargetGroupId: 'group-1',
  }
  const snapshot = createReportReviewSnapshot('report-1', [LINE, decided])
  expect(snapshot).toMatchObject({ version: 7, reportId: 'report-1' })
  expect(snapshot.items).toMatchObject([{ ...LINE, ...FILLED_IN }, decided])
  expect(parseReportReviewSnapshot(JSON.stringify(snapshot))).toEqual(snapshot)
})

test('an old snapshot keeps its version and what only its writer knew', () => {
  const items = [{ ...LINE, isPreferredForCoreTrend: null, printedOnPage: 2 }]
  const snapshot = parseReportReviewSnapshot(JSON.stringify({ version: 1, reportId: 12, items }))
  expect(snapshot).toMatchObject({ version: 1, reportId: '12', savedAt: '' })
  expect(snapshot?.items).toMatchObject([{ ...LINE, ...FILLED_IN, printedOnPage: 2 }])

  const line = snapshotItemToReportItem(snapshot!.items[0]!, 'report-2')
  expect(line).toMatchObject({ ...LINE, ...FILLED_IN, reportId: 'report-2' })
  expect(line).not.toHaveProperty('printedOnPage')
})

test.each([
  null,
  '',
  'null',
  '{"version":7',
  '{"version":7}',
  '{"version":8,"items":[]}',
  '{"version":"7","items":[]}',
  '{"version":7,"items":[null]}',
])('%s is no snapshot', (json) => {
  expect(parseReportReviewSnapshot(json)).toBeNull()
})
