import { beforeAll, expect, test, vi } from 'vitest'
import { getLegalDoc, LEGAL_DOCS } from '@/account/legal-documents'
import { setLanguageForTests } from '@/ui/locale'
import { loadTraditional } from '@/ui/to-traditional'

// Settings of a build are read when their module loads.
vi.hoisted(() => vi.stubEnv('EXPO_PUBLIC_APP_FILING_NUMBER', '京ICP备00000000号-1A'))

beforeAll(loadTraditional)

test.each([
  ['zh-Hans', 'terms', '用户协议'],
  ['zh-Hans', ['disclaimer', 'terms'], '医疗免责声明'],
  ['zh-Hans', ['Terms'], '隐私政策'],
  ['zh-Hans', [], '隐私政策'],
  ['zh-Hans', undefined, '隐私政策'],
  ['zh-Hans', 'constructor', '隐私政策'],
  ['zh-Hant', 'disclaimer', '醫療免責聲明'],
  ['en', 'terms', 'Terms of Use'],
])('in %s, %j opens %s', (language, route, title) => {
  setLanguageForTests(language)
  expect(getLegalDoc(route).title).toBe(title)
})

test('only readers of Simplified Chinese are told the filing number', () => {
  const readAbout = (language: string) => {
    setLanguageForTests(language)
    return getLegalDoc('privacy').sections[0]?.body ?? []
  }
  expect(readAbout('zh-Hant')).toHaveLength(2)
  expect(readAbout('en')).toHaveLength(2)
  expect(readAbout('zh-Hans')).toHaveLength(3)
  expect(readAbout('zh-Hans')[2]).toContain('ICP')
})

test.each([
  { name: 'disclaimer', sections: 4, important: [1] },
  { name: 'privacy', sections: 9, important: [] },
  { name: 'terms', sections: 8, important: [1, 7] },
])('$name has the same sections in every language', ({ name, sections, important }) => {
  const numbers = Array.from({ length: sections }, (_, index) => index + 1)
  for (const language of ['zh-Hans', 'zh-Hant', 'en']) {
    setLanguageForTests(language)
    const doc = getLegalDoc(name)
    expect(doc.sections.map(({ title }) => parseInt(title))).toEqual(numbers)
    expect(numbers.filter((number) => doc.sections[number - 1]?.important)).toEqual(important)
  }
})

test('no list holds a text twice, since its texts tell its items apart on the screen', () => {
  setLanguageForTests('en')
  const docs = [...Object.values(LEGAL_DOCS), ...Object.keys(LEGAL_DOCS).map(getLegalDoc)]
  const lists = docs.flatMap(({ intro, sections }) => [
    intro,
    ...sections.map(({ body, bullets }) => body ?? bullets ?? []),
  ])
  for (const list of lists) expect(new Set(list).size).toBe(list.length)
})
