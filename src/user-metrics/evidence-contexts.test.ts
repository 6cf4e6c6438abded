import { expect, test } from 'vitest'
import { buildUserMetricEvidenceContexts, type EvidenceRow } from '@/user-metrics/evidence-contexts'

const row: EvidenceRow = {
  hasResult: 1,
  membershipId: 'membership',
  rawName: '肌酐',
  rawValue: '61',
  specimenFamily: null,
  valueKind: 'numeric',
  unitKey: 'µmol/L',
  methodKey: null,
  hospitalName: null,
  reportType: null,
  sectionNameRaw: null,
  reportId: 'report',
  reportItemId: 'line',
}

const report = (items: unknown, id = 'local', serverId: string | null = 'report') => ({
  id,
  serverId,
  reviewSnapshotJson: JSON.stringify({ items }),
})

const line = { id: 'line', specimenHint: '血清', methodRaw: '酶法', sectionNameRaw: '生化' }

const describe = (known: Partial<EvidenceRow>, ...reports: ReturnType<typeof report>[]) =>
  buildUserMetricEvidenceContexts([{ ...row, ...known }], reports)[0]!

test('what a result does not tell itself is read from its line in the report', () => {
  expect(describe({}, report([null, 7, line, { ...line, methodRaw: 'a second one' }]))).toEqual({
    membershipId: 'membership',
    rawName: '肌酐',
    normalizedAlias: '肌酐',
    specimenFamily: 'blood',
    valueKind: 'numeric',
    unitKey: 'μmol/l',
    methodKey: '酶法',
    hospitalName: null,
    reportType: null,
    sectionNameRaw: '生化',
    // A unit is written here as it is when the next report looks for its rule.
    stableContextKey: '肌酐|blood|numeric|umol/l|酶法',
  })
  const known = { specimenFamily: '尿', methodKey: 'ELISA', sectionNameRaw: '尿检' }
  expect(describe(known, report([line]))).toMatchObject({
    specimenFamily: 'urine',
    methodKey: 'elisa',
    sectionNameRaw: '尿检',
  })
})

test('a report is found by the id of the service first, then by its own', () => {
  const other = report([{ ...line, specimenHint: '尿' }], 'report', null)
  expect(describe({}, other, report([line])).specimenFamily).toBe('blood')
  expect(describe({}, other).specimenFamily).toBe('urine')
})

test.each([
  ['an unreadable report', {}, { ...report([]), reviewSnapshotJson: '{' }],
  ['a report without lines', {}, report('none')],
  ['a line without a specimen', {}, report([{ id: 'line', specimenHint: 5 }])],
  ['a number without a unit', { unitKey: ' ' }, report([line])],
  ['a result without a name', { rawName: ' ' }, report([line])],
  ['a result of no kind', { valueKind: null }, report([line])],
])('%s gives no key to remember', (_, known, from) => {
  expect(describe(known, from).stableContextKey).toBeNull()
})

test('a result that is no number needs no unit', () => {
  const { stableContextKey } = describe({ valueKind: 'ordinal', unitKey: null }, report([line]))
  expect(stableContextKey).toBe('肌酐|blood|ordinal|unitless|酶法')
})
