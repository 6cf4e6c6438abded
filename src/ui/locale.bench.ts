import { expect, test } from 'vitest'

import { t } from '@/ui/locale'

test('a text with one value costs little more than filling it by hand', async ({ bench }) => {
  const result = await bench.compare(
    bench('t', () => {
      t('visit.dayCount', { count: 7 })
    }),
    bench('by hand', () => {
      '{{count}} 天'.replace(/\{\{count\}\}/, () => String(7))
    }),
  )
  expect(result.get('t').latency.mean / result.get('by hand').latency.mean).toBeLessThan(6)
})
