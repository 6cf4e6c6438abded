import { expect, test } from 'vitest'
import { setLanguageForTests, t } from '@/ui/locale'
import { sections } from '@/ui/texts/sections'
import { loadTraditional } from '@/ui/to-traditional'

test('a text with one value costs little more than filling it by hand', async ({ bench }) => {
  const translate = t
  const result = await bench.compare(
    bench('t', () => {
      translate('visit.dayCount', { count: 7 })
    }),
    bench('by hand', () => {
      '{{count}} 天'.replace(/\{\{count\}\}/, () => String(7))
    }),
    { time: 200 },
  )
  expect(result.get('t').latency.p50 / result.get('by hand').latency.p50).toBeLessThan(5)
})

test.for(['zh-Hans', 'zh-Hant'])(
  'preparing %s costs less than copying all texts',
  async (language, { bench }) => {
    await loadTraditional()
    const prepare = setLanguageForTests
    const everything = sections
    const result = await bench.compare(
      bench('table', () => prepare(language)),
      bench('copy', () => {
        JSON.parse(JSON.stringify(everything))
      }),
      { time: 200 },
    )
    expect(result.get('table').latency.p50 / result.get('copy').latency.p50).toBeLessThan(2)
  },
)
