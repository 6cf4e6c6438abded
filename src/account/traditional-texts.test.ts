import { Converter } from 'opencc-js/cn2t'
import { expect, test } from 'vitest'
import { disclaimerTexts } from '@/account/legal-texts/disclaimer'
import { privacyTexts } from '@/account/legal-texts/privacy'
import { termsTexts } from '@/account/legal-texts/terms'
import { sections } from '@/ui/texts/sections'
import { mapTexts } from '@/ui/to-traditional'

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
    // The converter counts animals where a text says "改动只影响", changes only affect.
    const traditional = convert(text).replaceAll('改動隻', '改動只')
    if (traditional !== text) table[text] = traditional
    return text
  })
  await expect(`${JSON.stringify(table, null, 2)}\n`).toMatchFileSnapshot(
    '../ui/texts/traditional.json',
  )
})
