import { Converter } from 'opencc-js/cn2t'
import { expect, test } from 'vitest'
import { sections } from '@/ui/texts/sections'
import { loadTraditional, toTraditional, toTraditionalText } from '@/ui/to-traditional'

test('texts change at any depth; keys, other values and the original stay', async () => {
  const document = {
    标题: '头发干燥 {{count}}\n',
    parts: [{ important: true, text: '皇后的发现' }, 7, null, undefined],
  }
  expect(toTraditional(document), 'before the dictionary is there').toBe(document)

  expect(await loadTraditional()).toBe(true)
  expect(toTraditional(document)).toEqual({
    标题: '頭髮乾燥 {{count}}\n',
    parts: [{ important: true, text: '皇后的發現' }, 7, null, undefined],
  })
  expect(document.标题).toBe('头发干燥 {{count}}\n')
  expect(toTraditionalText('')).toBe('')
})

test('leaving out phrases that cannot match changes no text of the app', async () => {
  await loadTraditional()
  const convertWithAllPhrases = Converter({ from: 'cn', to: 'tw' })
  const texts = Object.values(sections).flatMap((section) =>
    Object.values<readonly [string, string]>(section).map(([simplified]) => simplified),
  )
  expect(toTraditional(texts)).toEqual(texts.map(convertWithAllPhrases))
})
