import { expect, test } from 'vitest'
import { fmtDose, splitDose } from '@/medications/dose-text'
import {
  colorKeyToValue,
  darkText,
  MED_COLORS,
  medicationPillVisualState,
  tint,
} from '@/medications/medication-colours'
import { mix } from '@/ui/mix-colours'

test('each colour is drawn strong enough to be told apart, with its tint and its text', () => {
  const drawn = MED_COLORS.map(({ key }) => {
    const colour = colorKeyToValue(key)
    return [key, colour, tint(colour), darkText(colour)].join(' ')
  })
  expect(drawn).toEqual([
    'mint #8DB39A #eff4f1 #627f6e',
    'sprout #B6C99F #f5f7f2 #7b8c71',
    'olive #bdab5f #f6f3e9 #7f7a4a',
    'amber #d9a04a #faf2e6 #90743e',
    'sand #dbb26e #faf4eb #917e53',
    'coral #db876e #faeeeb #916553',
    'rose #d26981 #f9eaed #8c535f',
    'lilac #a96edb #f3ebfa #735695',
    'violet #8565c9 #eee9f7 #5d508a',
    'sky #609dc0 #e9f1f6 #477284',
    'slate #5c95b7 #e8f0f5 #456d7f',
    'clay #b87b5c #f5ede8 #7c5d48',
    'white #F7F8F5 #F1F0EB #5A6964',
  ])
})

test('keys of earlier versions and unknown ones have a colour, and white is known however it is written', () => {
  expect(['sageMid', 'porcelain', 'gold'].map(colorKeyToValue)).toEqual([
    '#8DB39A',
    '#F7F8F5',
    '#5ab378',
  ])
  expect(tint(' #f7f8f5 ')).toBe('#F1F0EB')
  expect(mix('#000000', '#FFFFFF', 0.5)).toBe('#808080')
  expect(medicationPillVisualState('#F7F8F5', true)).toMatchObject({
    outlineColor: 'rgba(34,49,43,0.14)',
    showGlossHighlight: false,
    useExternalShadow: true,
  })
  expect(medicationPillVisualState('#db876e', true)).toMatchObject({
    outlineColor: null,
    showGlossHighlight: true,
    useExternalShadow: false,
  })
})

test('a dose is written in quarters and drawn as whole pills and a half', () => {
  const written = [0, 0.25, 0.5, 1.75, 2, 0.1, 0.125, 2.3, -1].map(fmtDose)
  expect(written).toEqual(['0', '¼', '½', '1¾', '2', '0', '¼', '2¼', '0'])
  expect([2.5, 0.25, 3, 0].map((amount) => Object.values(splitDose(amount)))).toEqual([
    [2, true, 3],
    [0, true, 1],
    [3, false, 3],
    [0, false, 0],
  ])
})
