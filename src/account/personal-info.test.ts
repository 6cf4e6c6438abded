import { expect, test } from 'vitest'
import { DEFAULT_PERSONAL_INFO, normalizePersonalInfo } from '@/account/personal-info'

const field = (label: string, value: string, id = label) => ({ id, label, value })

test.for<[name: 'age' | 'weightKg' | 'heightCm' | 'gender', entered: unknown, kept: string]>([
  ['age', ' 42 ', '42'],
  ['age', '007', '7'],
  ['age', '151', ''],
  ['age', '-1', ''],
  ['age', 42, ''],
  ['weightKg', '60,5', '60.5'],
  ['weightKg', '060.50', '060.50'],
  ['weightKg', '60.555', ''],
  ['weightKg', '0', ''],
  ['weightKg', '500.5', ''],
  ['weightKg', '1,5,0', ''],
  ['heightCm', '301', ''],
  ['gender', 'MALE', 'female'],
  ['gender', 'undisclosed', 'undisclosed'],
])('%s %j is kept as %j', ([name, entered, kept]) => {
  expect(normalizePersonalInfo({ [name]: entered })[name]).toBe(kept)
})

test.for<[what: string, entered: object, expected: object]>([
  [
    'moves into an empty place',
    { customFields: [field('备注', '怕针'), field('药物 过敏', '青霉素')] },
    { notes: '怕针', drugAllergies: '青霉素', customFields: [] },
  ],
  [
    'stays where the place holds something else',
    { drugAllergies: '磺胺', customFields: [field('药物过敏', '青霉素')] },
    { drugAllergies: '磺胺', customFields: [field('药物过敏', '青霉素')] },
  ],
  [
    'goes where the place holds its text already',
    { drugAllergies: '磺胺、青霉素', customFields: [field('药物过敏', '青霉素')] },
    { drugAllergies: '磺胺、青霉素', customFields: [] },
  ],
  [
    'stays where the place names only a kind of it',
    { drugAllergies: '头孢克肟', customFields: [field('药物过敏', '头孢')] },
    { drugAllergies: '头孢克肟', customFields: [field('药物过敏', '头孢')] },
  ],
  [
    'leaves a second one alone',
    { customFields: [field('备注', '怕针'), field('备注', '左手抽血', 'b')] },
    { notes: '怕针', customFields: [field('备注', '左手抽血', 'b')] },
  ],
])('a field of the own for allergies or notes %s', ([, entered, expected]) => {
  expect(normalizePersonalInfo(entered)).toEqual({ ...DEFAULT_PERSONAL_INFO, ...expected })
})

test('keeps all fields but blank ones, and each text as long as it is', () => {
  const long = '很长的说明'.repeat(200)
  const customFields = Array.from({ length: 14 }, (_, index) =>
    index === 1 ? { label: ' ' } : { label: `第 ${index + 1} 项`, value: long },
  )
  const kept = normalizePersonalInfo({ customFields, notes: long, drugAllergies: long })
  expect([kept.notes, kept.drugAllergies]).toEqual([long, long])
  expect(kept.customFields).toHaveLength(13)
  expect(kept.customFields[1]).toEqual({ id: 'field-3', label: '第 3 项', value: long })
})
