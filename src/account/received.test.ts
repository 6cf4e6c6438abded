import { expect, test } from 'vitest'
import { readEntries, readEntry } from '@/account/received'

const read = (entry: unknown) =>
  readEntry<Record<string, unknown>>(entry, {
    texts: ['result'],
    words: ['takenAt'],
    numbers: ['low'],
    flags: ['isOpen'],
  })

test.each([
  ['a number without quotes', { result: 0.62, low: 0.5 }, { result: '0.62', low: 0.5 }],
  ['a number as a text', { result: '0.62', low: '0.5' }, { result: '0.62', low: 0.5 }],
  ['no number', { low: '0,5' }, { low: null }],
  ['a time that is none', { takenAt: 1767225600000 }, { takenAt: null }],
  ['members of members', { result: { zh: '阴性' }, isOpen: [] }, { result: null, isOpen: null }],
  ['what nobody reads', { other: { a: 1 }, isOpen: false }, { other: { a: 1 }, isOpen: false }],
])('an entry with %s is mended', (_, received, expected) => {
  expect(read(received)).toEqual(expected)
})

test('what is no entry keeps nobody from the others, and what is no list is no empty one', () => {
  expect(readEntries([null, 'a', [], { result: '1' }, undefined], read)).toEqual([{ result: '1' }])
  expect(() => readEntries({ message: 'Sign in' }, read)).toThrow('SERVICE_LIST_INVALID')
})
