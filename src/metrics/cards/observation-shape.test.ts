import { expect, it } from 'vitest'
import { chooseCard } from '@/metrics/cards/observation-shape'

it.each([
  ['line', ['5.2', '6'], {}],
  ['mixed', ['5.2', '阴性'], {}],
  ['timeline', ['阴性', '+'], {}],
  ['timeline', ['见报告'], {}],
  ['archive', ['5.2'], { trendable: false }],
  ['archive', ['5.2'], { valueType: 'text' }],
  // Without any result the card is the one that the indicator usually has.
  ['line', [null], { key: 'wbc' }],
  ['timeline', [null], { key: 'urine_casts', valueType: 'ordinal' }],
] as const)('draws a %s for %j %j', (card, results, indicator) => {
  const observations = results.map((rawValue, index) => ({
    id: String(index),
    observedAt: '2024-03-05',
    rawValue,
  }))
  const about = {
    id: 'one',
    key: '',
    displayNameZh: '',
    displayNameEn: '',
    canonicalUnit: null,
    abbreviation: null,
    valueType: 'numeric',
    trendable: true,
    displayCategory: null,
    projectKey: null,
  } as const
  expect(chooseCard({ indicator: { ...about, ...indicator }, observations })).toBe(card)
})
