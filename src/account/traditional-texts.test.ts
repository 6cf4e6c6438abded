import { Converter } from 'opencc-js/cn2t'
import { expect, test } from 'vitest'
import { disclaimerTexts } from '@/account/legal-texts/disclaimer'
import { privacyTexts } from '@/account/legal-texts/privacy'
import { termsTexts } from '@/account/legal-texts/terms'
import { sections } from '@/ui/texts/sections'
import { mapTexts } from '@/ui/to-traditional'

/** Where one Simplified character stands for several and the converter takes another than our texts mean. */
const CORRECTIONS = [
  ['改動隻', '改動只'], // only, not a count of animals
  ['幹', '乾'], // dry; the other is also a swear word
  ['里', '裡'], // inside, not a mile
  ['合並', '合併'],
  ['天后', '天後'], // days later, not the Queen of Heaven
  [' 周', ' 週'], // a week, not a circle
] as const

// Converting takes a phone too long to do at every start, so the app carries the finished table.
test('every text has its Traditional form: after changing one, npm run texts', async () => {
  const pairs = Object.values(sections).flatMap((section) =>
    Object.values<readonly [string, string]>(section),
  )
  const simplified = [
    pairs.map(([text]) => text),
    [disclaimerTexts.zh, privacyTexts.zh, termsTexts.zh],
  ]

  const convert = Converter({ from: 'cn', to: 'tw' })
  const table: Record<string, string> = {}
  mapTexts(simplified, (text) => {
    const traditional = CORRECTIONS.reduce(
      (corrected, [wrong, right]) => corrected.replaceAll(wrong, right),
      convert(text),
    )
    if (traditional !== text) table[text] = traditional
    return text
  })
  await expect(`${JSON.stringify(table, null, 2)}\n`).toMatchFileSnapshot(
    '../ui/texts/traditional.json',
  )
})
