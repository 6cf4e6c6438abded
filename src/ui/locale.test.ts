import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { setDeviceLocales } from '@/platform/device-locale.node'
import {
  formatDate,
  getAppLanguage,
  getLocaleTag,
  getLocaleTagForLanguage,
  isEnglish,
  prepareLanguage,
  resolveLanguage,
  setLanguageForTests,
  shouldShowChinaAppFiling,
  t,
} from '@/ui/locale'
import { sections } from '@/ui/texts/sections'

const liveIn = (regionCode: string | null) => setDeviceLocales([{ languageCode: 'en', regionCode }])

const allKeys = Object.entries(sections).flatMap(([section, texts]) =>
  Object.keys(texts).map((key) => `${section}.${key}`),
)
const placeholders = (text: string) => (text.match(/\{\{\w+\}\}|%\{\w+\}/g) ?? []).sort()

beforeEach(() => {
  liveIn('CN')
  setLanguageForTests('zh-Hans')
})

describe('choosing the language', () => {
  test.each([
    ['CN', 'zh-Hans'],
    [' cn ', 'zh-Hans'],
    ['HK', 'zh-Hant'],
    ['mo', 'zh-Hant'],
    [' tw', 'zh-Hant'],
    ['SG', 'zh-Hans'],
    ['US', 'zh-Hans'],
    ['', 'zh-Hans'],
    [null, 'zh-Hans'],
    [undefined, 'zh-Hans'],
  ])('region %j reads %s, whatever the language of the device', (region, language) => {
    expect(resolveLanguage('en', region)).toBe(language)
    expect(resolveLanguage('zh', region)).toBe(language)
  })

  test('the region of the first device locale holds, and none is fine too', async () => {
    setDeviceLocales([
      { languageCode: 'en', regionCode: 'TW' },
      { languageCode: 'zh', regionCode: 'CN' },
    ])
    await prepareLanguage()
    expect([getAppLanguage(), getLocaleTag(), t('tabs.timeline')]).toEqual([
      'zh-Hant',
      'zh-HK',
      '時間線',
    ])

    setDeviceLocales([])
    await prepareLanguage()
    expect([getAppLanguage(), t('tabs.timeline')]).toEqual(['zh-Hans', '时间线'])
  })

  test('a code without texts shows Simplified Chinese and reports the language of the region', () => {
    liveIn('HK')
    setLanguageForTests('fr')
    expect([getAppLanguage(), t('common.retry')]).toEqual(['zh-Hant', '重试'])
    expect(getLocaleTagForLanguage('fr')).toBe('zh-CN')
  })

  test('English is there for tests', () => {
    setLanguageForTests('en')
    expect([isEnglish(), getLocaleTag(), t('common.retry')]).toEqual([true, 'en-US', 'Try Again'])
  })

  test('the filing number is shown in mainland China only, read at each call', () => {
    const shown = ['HK', ' cn ', null].map((region) => {
      liveIn(region)
      return shouldShowChinaAppFiling()
    })
    expect(shown).toEqual([false, true, false])
  })
})

describe('when the Traditional dictionary cannot be had', () => {
  afterEach(() => {
    vi.useRealTimers()
    vi.doUnmock('@/ui/to-traditional')
    vi.resetModules()
  })

  test.each([
    ['fails to load', async () => false],
    ['never arrives', () => new Promise<boolean>(() => {})],
  ])('it %s: the app starts in Simplified Chinese', async (_, loadTraditional) => {
    vi.useFakeTimers()
    vi.resetModules()
    vi.doMock('@/ui/to-traditional', () => ({ loadTraditional }))
    const device = await import('@/platform/device-locale.node')
    const locale = await import('@/ui/locale')
    device.setDeviceLocales([{ languageCode: 'zh', regionCode: 'HK' }])

    const ready = locale.prepareLanguage()
    await vi.advanceTimersByTimeAsync(10_000)
    await ready
    expect([locale.getAppLanguage(), locale.t('common.retry')]).toEqual(['zh-Hans', '重试'])
  })
})

describe('texts', () => {
  test.each([
    ['dailyEditor.doseNumber', { number: 2 }, '第 2 次'],
    ['timeline.year', { year: 2026 }, '2026年'],
    ['timeline.year', { year: 2026, other: 'x' }, '2026年'],
    ['common.done', { count: 1 }, '完成'],
    ['medications.deleteTitle', undefined, '删除药物'],
    // Whatever a person calls a medicine stands there as typed.
    ['medications.deleteConfirm', { name: "$& $1 $' {{name}}" }, "确认删除「$& $1 $' {{name}}」？"],
    [
      'dialogs.deleteReportBody',
      { name: '{{count}} %{count}', count: 3 },
      '「{{count}} %{count}」及其 3 项识别记录会从上传列表移除。',
    ],
  ])('%s with %j', (key: string, values, text) => {
    expect(t(key, values)).toBe(text)
  })

  test.each([
    'timeline.bodySignalField_dryness_ear',
    'common.toString',
    'constructor.name',
    'common',
    'made.of{{count}}',
    '',
  ])('a missing key comes back itself: %j', (key: string) => {
    expect(t(key, { count: 1 })).toBe(key)
  })

  test('every text holds the same placeholders in all three languages', async () => {
    const read = () => allKeys.map((key) => [key, placeholders(t(key))])
    const simplified = read()
    setLanguageForTests('en')
    expect(read()).toEqual(simplified)
    liveIn('HK')
    await prepareLanguage()
    expect(read()).toEqual(simplified)
  })
})

describe('dates', () => {
  const homeZone = process.env.TZ
  afterEach(() => {
    if (homeZone === undefined) delete process.env.TZ
    else process.env.TZ = homeZone
  })

  const unreadable = [null, undefined, '', '昨天', 'dose 5', '2024-13-01', '2024-02-30T10:00:00']
  test.each([...unreadable, Number.NaN, new Date('')])('%j is unknown', (value) => {
    expect(formatDate(value)).toBe('未知')
  })

  test('each language writes a date its own way, and midnight as 00:00', () => {
    const midnight = '2026-03-05T00:00:00'
    const time = { hour: '2-digit', minute: '2-digit', hour12: false } as const
    const written = ['zh-Hans', 'zh-Hant', 'en'].map((language) => {
      setLanguageForTests(language)
      return [formatDate(midnight), formatDate(midnight, time)]
    })
    expect(written).toEqual([
      ['2026年3月5日', '00:00'],
      ['2026年3月5日', '00:00'],
      ['Mar 5, 2026', '00:00'],
    ])
  })

  test('a date without a time is that day everywhere', () => {
    for (process.env.TZ of ['America/New_York', 'Asia/Shanghai']) {
      expect(['2024-03-05', '2024-3-5'].map((date) => formatDate(date))).toEqual(
        Array(2).fill('2024年3月5日'),
      )
    }
  })

  test('a moment is shown in local time, also after a journey', () => {
    process.env.TZ = 'Asia/Shanghai'
    expect(formatDate(0)).toBe('1970年1月1日')
    process.env.TZ = 'America/New_York'
    expect(formatDate(0)).toBe('1969年12月31日')
  })
})
