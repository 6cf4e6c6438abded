import { expect, test } from 'vitest'
import {
  photoCustomTag,
  photoOtherTagFromLabel,
  photoTagColor,
  photoTagLabel,
} from '@/check-in/photos/photo-tags'

const signals = [{ id: 's1', name: '晨僵' }]

test.each([
  [null, ''],
  ['medication', '药盒'],
  ['custom: 左手 ', '左手'],
  ['custom:  ', '其他'],
  ['signal:s1', '晨僵'],
  ['signal:gone', '自定义信号'],
  ['x-ray', 'x-ray'],
])('the tag %j reads %j', (tag, label) => {
  expect(photoTagLabel(tag, signals)).toBe(label)
})

test.each([
  ['  其他 ', 'other'],
  ['', 'other'],
  ['左   手', 'custom:左 手'],
  ['abcdefghijk lm', 'custom:abcdefghijk'],
  ['abcdefghijk🌞', 'custom:abcdefghijk'],
])('%j, typed for "other", gives the tag %j', (label, tag) => {
  expect(photoOtherTagFromLabel(label)).toBe(tag)
})

test('a tag of blanks is "other"', () => {
  expect(photoCustomTag('  ')).toBe('other')
})

test.each([
  [null, '#9AA8A2'],
  ['other', '#9AA8A2'],
  ['joint', '#D9A04A'],
  ['custom:abc', '#D27A8E'],
  ['signal:abc', '#BDB079'],
  ['custom:', '#B89380'],
])('the tag %j has the colour %s', (tag, colour) => {
  expect(photoTagColor(tag)).toBe(colour)
})
