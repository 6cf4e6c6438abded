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
    drugAllergies: '青霉素、头孢、磺胺',
    fields: [{ id: 'b', value: '2' }],
    notes: 'new',
  })
})

test('a passage that was deleted in one place stays with what was written into it in the other', () => {
  const passage = { id: 'a', valueRaw: '好转' }
  const [base, rewritten, moved] = [
    [passage],
    [{ ...passage, valueRaw: '好转。少盐' }],
    [{ ...passage, order: 1 }],
  ].map((list) => JSON.stringify(list))
  expect(mergeJson(base!, '[]', rewritten!)).toBe(rewritten)
  expect(mergeJson(base!, rewritten!, '[]')).toBe(rewritten)
  expect(mergeJson(base!, '[]', moved!)).toBe('[]')
})

test.each([
  ['parted by spaces', '', '青霉素 磺胺', '青霉素 头孢', '青霉素 磺胺、头孢'],
  ['parted in different ways', '', '青霉素 磺胺', '磺胺,青霉素', '青霉素 磺胺'],
  ['with one more on each phone', '青霉素', '青霉素 磺胺', '青霉素、头孢', '青霉素 磺胺、头孢'],
  ['with one less on a phone', '青霉素 磺胺', '磺胺', '青霉素 磺胺 头孢', '磺胺 头孢'],
  ['of which one is a kind of another', '', '头孢', '头孢克肟', '头孢、头孢克肟'],
  ['that begin alike', '', 'Penicillin V', 'Penicillin G', 'Penicillin V、Penicillin G'],
  ['of two words', '', 'folic acid 磺胺', '磺胺 valproic acid', 'folic acid 磺胺、valproic acid'],
  [
    'written alike but for a letter',
    '',
    'penicillin V',
    'Penicillin V、磺胺',
    'penicillin V、磺胺',
  ],
  ['that show alike', '', '青霉素 皮疹', '头孢 皮疹', '青霉素 皮疹、头孢 皮疹'],
  ['to a compound', '', '阿莫西林 克拉维酸钾', '磺胺', '阿莫西林 克拉维酸钾、磺胺'],
  ['called so, or only named', '', '对青霉素过敏', '青霉素，磺胺', '对青霉素过敏、磺胺'],
  ['that stood there twice', '青霉素', '青霉素 磺胺、青霉素', '青霉素 头孢', '青霉素 磺胺、头孢'],
  ['cleared on one phone', '青霉素', '', '青霉素 头孢', '头孢'],
])('allergies %s are all there, each once', (_, base, current, edited, merged) => {
  const versions = [base, current, edited].map((drugAllergies) => JSON.stringify({ drugAllergies }))
  expect(JSON.parse(mergeJson(...(versions as Texts))!).drugAllergies).toBe(merged)
})

test('what an earlier version has cut off is not taken for removed, on whichever side', () => {
  const allergies = Array.from({ length: 80 }, (_, n) => `药物${n}`).join('、')
  const base = JSON.stringify({ drugAllergies: allergies, age: '41' })
  const edited = JSON.stringify({ drugAllergies: allergies.slice(0, 240), age: '42' })
  for (const drugAllergies of [allergies, `${allergies}、磺胺`]) {
    const current = JSON.stringify({ drugAllergies, age: '41' })
    const joined = { drugAllergies, age: '42' }
    expect(JSON.parse(mergeJson(base, current, edited)!)).toEqual(joined)
    expect(JSON.parse(mergeJson(base, edited, current)!)).toEqual(joined)
  }
  expect(JSON.parse(mergeJson(base, edited, edited)!)).toEqual({ ...JSON.parse(base), age: '42' })
})

type Texts = [string, string, string]

test.each([
  [null, '[1]', '[2]', '[2]'],
  ['{}', '{', '{"a":1}', '{"a":1}'],
])('of values that can not be joined the edited one stands', (base, current, edited, merged) => {
  expect(mergeJson(base, current, edited)).toBe(merged)
})
