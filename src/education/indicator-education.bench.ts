import { expect, test } from 'vitest'
import { buildEducationCatalog, INDICATOR_EDUCATION } from '@/education/indicator-education'

test('building the explanations of all lab values', async ({ bench }) => {
  const result = await bench.compare(
    bench('build', () => void buildEducationCatalog()),
    bench('copy', () => void structuredClone(INDICATOR_EDUCATION)),
    { iterations: 200, time: 0, warmupIterations: 20, warmupTime: 0 },
  )
  expect(result.get('build').latency.min / result.get('copy').latency.min).toBeLessThan(5)
})
