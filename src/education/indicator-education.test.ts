import { expect, test } from 'vitest'
import type { IndicatorEducationEntry } from '@/education/education-entry'
import { EDUCATION_INDICATORS } from '@/education/education-indicators'
import { EDUCATION_SOURCES, METRICS_SOURCE_OVERVIEW } from '@/education/education-sources'
import { validateEducationCatalog } from '@/education/education-validation'
import { templateEntry } from '@/education/entry-builders'
import {
  getEducationIndicatorName,
  getIndicatorEducation,
  getSourceMarkers,
  INDICATOR_EDUCATION,
} from '@/education/indicator-education'
import { buildActivityRenalUrine } from '@/education/templates/activity-renal-urine'
import { buildAutoantibody, buildImmunoglobulin } from '@/education/templates/antibodies'
import { buildBiochemistry } from '@/education/templates/biochemistry'
import { buildBlood } from '@/education/templates/blood'
import { buildCoagulation, buildThyroid } from '@/education/templates/coagulation-and-thyroid'
import { INDICATOR_CATALOG } from '@/indicators/indicator-catalog'

const KEYS = EDUCATION_INDICATORS.map(({ key }) => key)

function education(key: string): IndicatorEducationEntry {
  const entry = getIndicatorEducation(key)
  if (!entry) throw new Error(`No education for ${key}`)
  return entry
}

test('every value is explained, within the editorial rules', () => {
  expect(validateEducationCatalog(INDICATOR_EDUCATION, KEYS)).toEqual([])
  const depths = Map.groupBy(INDICATOR_EDUCATION.values(), ({ depth }) => depth)
  expect([depths.get('authored')?.length, depths.get('template')?.length]).toEqual([116, 51])
})

test('the texts that a value would have without its own keep to the rules too', () => {
  const builders: Record<string, typeof buildThyroid> = {
    autoantibody: buildAutoantibody,
    complete_blood_count: buildBlood,
    immunoglobulin: buildImmunoglobulin,
    coagulation: buildCoagulation,
    thyroid: buildThyroid,
    electrolyte_metabolic: buildBiochemistry,
    lipid: buildBiochemistry,
    liver_function: buildBiochemistry,
    vital_signs: buildBiochemistry,
  }
  const entries = EDUCATION_INDICATORS.flatMap((indicator) => {
    const entry = (builders[indicator.category] ?? buildActivityRenalUrine)(indicator)
    return entry ? [[indicator.key, entry] as const] : []
  })
  const problems = validateEducationCatalog(new Map(entries), KEYS)
  // Within one family the same sentence may stand under all of its values.
  expect(problems.filter((problem) => !problem.startsWith('repeated'))).toEqual([])
})

test('names, families, specimens and units are those of the indicator catalogue', () => {
  const explained = new Map(EDUCATION_INDICATORS.map((indicator) => [indicator.key, indicator]))
  const differences = INDICATOR_CATALOG.flatMap((listed) => {
    const indicator = explained.get(listed.key)
    const pairs = [
      [indicator?.name, listed.displayNameZh],
      [indicator?.category, listed.category],
      [indicator?.specimen, listed.specimen],
      [indicator?.unit, listed.canonicalUnit],
      [indicator?.valueType, listed.valueType],
    ]
    return pairs.filter(([here, there]) => here !== there).map((pair) => [listed.key, ...pair])
  })
  expect(differences).toEqual([
    ['ana', 'titer', 'qualitative'],
    ['ana_titer', 'numeric', 'titer'],
  ])
})

test.each([
  ['igg', 'iga igm globulin total_protein upcr ige igg1 igg2 igg3'],
  [
    'wbc',
    'neutrophil_count lymphocyte_count hgb plt neutrophil_pct lymphocyte_pct crp wbc_urine monocyte_count',
  ],
  ['basophil_count', 'basophil_percentage'],
  ['urine_leukocyte_esterase', ''],
])('%s names what it is read with, then what names it', (key, related) => {
  expect(education(key).relatedIndicatorKeys.join(' ')).toBe(related)
})

test('sources are numbered in the order in which the texts first name them', () => {
  const albumin = education('albumin')
  expect([...getSourceMarkers(albumin)]).toEqual([
    ['medline_cmp', 1],
    ['medline_liver', 2],
    ['kdigo_ln_2024', 3],
  ])
  expect(albumin.readTogether?.sourceIds).toEqual(['medline_cmp', 'kdigo_ln_2024'])
  expect(education('c3').nextVisitPrep.map(({ sourceIds }) => sourceIds)).toEqual([
    ['medline_complement'],
    ['cn_sle_2025', 'eular_monitoring_2010'],
  ])
})

test.each([
  ['ana', 'titer'],
  ['ana_titer', 'titer'],
  ['urine_color', 'nominal'],
  ['ama_m2', 'quantitative'],
  ['anti_jo1', 'profile'],
  ['urine_leukocyte_esterase', 'ordinal'],
])('a result of %s is %s', (key, kind) => {
  expect(education(key).resultKind).toBe(kind)
})

test('a value that nobody explains has no texts and keeps its key as its name', () => {
  expect(getIndicatorEducation('constructor')).toBeUndefined()
  expect(getEducationIndicatorName('constructor')).toBe('constructor')
})

test('there are 54 sources, of which the Metrics tab names eight', () => {
  expect(Object.keys(EDUCATION_SOURCES)).toHaveLength(54)
  expect(METRICS_SOURCE_OVERVIEW).toHaveLength(8)
})

test('the validation finds each kind of fault', () => {
  const indicator = EDUCATION_INDICATORS[0]!
  const faulty = {
    ...templateEntry({
      indicator,
      measures: '预测不久后会复发',
      note: '这个值越高越严重。',
      definitionSources: [],
      related: [indicator.key, 'unheard_of'],
    }),
    key: 'other',
    reviewedAt: '2026-7-1',
    doctorConversation: ['我可以停药吗？'],
    nextVisitPrep: Array.from({ length: 21 }, () => ({ text: '多喝水。', sourceIds: ['nowhere'] })),
  }
  const catalog = new Map([
    [indicator.key, faulty],
    ['wbc', undefined],
  ])
  const problems = validateEducationCatalog(catalog, ['wbc'])
  expect([...new Set(problems)]).toEqual([
    'wbc: missing education entry',
    'crp: orphan education entry',
    'crp: entry key mismatch',
    'crp: invalid reviewedAt',
    'crp: template entry must not carry prep advice',
    'crp: template entry must not carry questions',
    'crp: unknown related key crp',
    'crp: self-referencing related key',
    'crp: unknown related key unheard_of',
    'crp: unsourced content block',
    'crp: content block lacks a claim-supporting source',
    'crp: forbidden phrase /预测.{0,4}(复发|恶化)/',
    'crp: forbidden phrase /越(高|低)越(严重|好)/',
    'crp: unknown source nowhere',
    'crp: forbidden phrase in question /(加|减|停|换)药/',
    'repeated 21x across indicators: 多喝水。…',
  ])
})
