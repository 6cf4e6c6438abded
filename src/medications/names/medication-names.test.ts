import { expect, test } from 'vitest'
import { MEDICATION_CHAR_READINGS } from '@/medications/names/character-readings'
import { COMMON_MEDICATION_NAMES } from '@/medications/names/common-medication-names'
import {
  getMedicationNameSuggestions,
  matchesPinyinPrefix,
  resolveMedicationName,
} from '@/medications/names/medication-names'

test.each([
  ['hcq', '羟氯喹'],
  ['强', '醋酸泼尼松 泼尼松龙'],
  ['泼尼', '泼尼松龙 醋酸泼尼松 甲泼尼龙'],
  ['环孢', '环孢素 环孢素滴眼液 伏环孢素'],
  ['单抗', '贝利尤单抗 阿尼鲁单抗 利妥昔单抗 阿达木单抗 英夫利西单抗 戈利木单抗'],
  ['qlk', '羟氯喹'],
  ['QiangLu kui', '羟氯喹'],
  ['ys', '叶酸 盐酸毛果芸香碱 洛索洛芬钠'],
  ['d3', '碳酸钙D3 维生素D3'],
  ['x', '吗替麦考酚酯 塞来昔布 阿达木单抗 戈利木单抗'],
  ['  ', ''],
  ['水', ''],
])('"%s" suggests %s', (text, names) => {
  const suggestions = getMedicationNameSuggestions(text)
  expect(suggestions.map(({ name }) => name).join(' ')).toBe(names)
})

test.each([
  ['泼尼松', '醋酸泼尼松'],
  [' HCQ ', '羟氯喹'],
  ['Mycophenolate-Mofetil', '吗替麦考酚酯'],
  ['泼尼', undefined],
  ['  ', undefined],
])('"%s" is the name of %s', (text, name) => {
  expect(resolveMedicationName(text)?.name).toBe(name)
})

test('a name is found by the beginning of its pinyin, in syllables and first letters', () => {
  const matching = ['q', 'qia', 'qiangl', 'qlk', 'qianglvk']
  const others = ['lk', 'qk', 'qil', 'QLK', 'qianglvkuix', '']
  const found = [...matching, ...others].filter((query) => matchesPinyinPrefix('羟氯喹', query))
  expect(found).toEqual(matching)
  expect(matchesPinyinPrefix('碳酸钙D3', 'tsgd3')).toBe(true)
})

test('every Chinese character of the names has a reading, and no other', () => {
  const names = COMMON_MEDICATION_NAMES.flatMap(({ name, aliases }) => [name, ...aliases])
  const characters = new Set(names.join('').match(/[\u3400-\u9fff]/g))
  expect(new Set(MEDICATION_CHAR_READINGS.keys())).toEqual(characters)
  expect(MEDICATION_CHAR_READINGS.get('乐')).toEqual(['le', 'yue'])
})
