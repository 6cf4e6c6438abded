import { expect, test } from 'vitest'
import { mergeJson, mergeNotes } from '@/store/merge-edits'

test.each([
  ['only here', '早', '早', '早上', '早上'],
  ['only there', '早', '早上', '早', '早上'],
  ['in two places at first', null, '早上疼', '晚上好了', '早上疼\n晚上好了'],
  ['in two places from one beginning', null, '早上疼', '早上疼，好了', '早上疼，好了'],
  ['in two places, where one is part of the other', null, '不疼', '疼', '不疼\n疼'],
  ['here while the other one was added', '晚上', '早上疼\n晚上', '晚上好了', '早上疼\n晚上好了'],
  ['alike', '早', '早上', '早上', '早上'],
  ['there, and cleared here', '早', '早上疼', null, '早上疼'],
  ['only here, and cleared', '早', '早', null, null],
  ['at its end in both places', '早。', '早。头疼', '早。发烧。', '早。头疼\n发烧。'],
  ['here while a sentence went there', '早。疼。', '疼。', '早。疼。烧。', '疼。烧。'],
  ['in one sentence on both sides', '疼。累。', '很疼。累。', '不疼。累。', '很疼。不疼。累。'],
  ['around a number', '体温37,5，累', '体温38,5，累', '体温37,5，不累', '体温38,5，不累'],
  ['with a sentence twice', '好。好。', '好。好。累。', '好。', '好。累。'],
])('a note changed %s', (_, base, current, edited, merged) => {
  expect(mergeNotes(base, current, edited)).toBe(merged)
})

test('members of a JSON value are joined, those of a list by their ids', () => {
  const base = { weightKg: '50', drugAllergies: '青霉素', fields: [{ id: 'a', value: '1' }] }
  const current = { ...base, weightKg: '52', drugAllergies: '青霉素、头孢', fields: [] }
  const edited = {
    weightKg: '50',
    drugAllergies: '青霉素、磺胺',
    fields: [...base.fields, { id: 'b', value: '2' }],
    notes: 'new',
  }
  const merged = mergeJson(...([base, current, edited].map((one) => JSON.stringify(one)) as Texts))
  expect(JSON.parse(merged!)).toEqual({
    weightKg: '52',
    drugAllergies: '青霉素、头孢\n磺胺',
    fields: [{ id: 'b', value: '2' }],
    notes: 'new',
  })
})

type Texts = [string, string, string]

test.each([
  [null, '[1]', '[2]', '[2]'],
  ['{}', '{', '{"a":1}', '{"a":1}'],
])('of values that can not be joined the edited one stands', (base, current, edited, merged) => {
  expect(mergeJson(base, current, edited)).toBe(merged)
})
