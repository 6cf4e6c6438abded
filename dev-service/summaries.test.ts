import { expect, test } from 'vitest'
import { call } from './call.ts'
import { createService } from './service.ts'

test('drafts a summary, each line with its fact, for those who agreed', async () => {
  const service = createService({ databaseFile: ':memory:' })
  const { accessToken: token } = service.signIn('mei@example.org')
  const observation = { observedAt: '2026-12-01', normalizedUnit: 'g/L', normalizedRefHigh: 1.8 }
  const body = {
    timeRangeLabel: '近 3 个月',
    checkIns: [{ date: '2026-12-02', note: '手指发白', symptoms: {} }],
    observations: [
      { ...observation, indicatorNameZh: '补体C3', normalizedValue: 0.6, normalizedRefLow: 0.9 },
      { ...observation, indicatorNameZh: '补体C3', normalizedValue: 0.5, normalizedRefLow: 0.9 },
    ],
    medications: [{ name: '羟氯喹' }],
    requestedFocus: ['用药体验'],
    includeQuestions: true,
  }
  const ask = () => call(service, 'POST /summary/generate-v2', { token, body })
  const refused = await ask()
  expect([refused.status, refused.data.code]).toEqual([428, 'AI_SUMMARY_CONSENT_REQUIRED'])

  await call(service, 'PATCH /users/me/ai-summary-consent', { token, body: { enabled: true } })
  const { draft, evidence } = (await ask()).data
  expect(
    draft.sections.map(({ kind, items }: { kind: string; items: unknown[] }) => [
      kind,
      items.length,
    ]),
  ).toEqual([
    ['labs', 1],
    ['symptoms', 1],
    ['medications', 1],
  ])
  expect(draft.questions).toEqual([
    { text: expect.stringContaining('用药体验'), evidenceIds: ['E5'] },
  ])
  expect(evidence.facts).toHaveLength(5)
  service.close()
})
