/*
 * Turns an inflammation, complement, kidney or urine indicator into its education entry. The key
 * picks the texts, the sediment note and the source, while the specimen alone decides which
 * influences are listed. All of it meets in one templateEntry call, and a key without texts still
 * gets an entry, worded around the indicator's name.
 */
import type { EducationIndicator, IndicatorEducationEntry } from '@/education/education-entry'
import { templateEntry } from '@/education/entry-builders'
import { ACTIVITY_RENAL_URINE_TEXTS } from '@/education/templates/activity-renal-urine-texts'

const URINE_SEDIMENT_COUNT_KEYS = [
  'rbc_urine',
  'wbc_urine',
  'urine_casts',
  'rbc_cast',
  'urine_bacteria',
]

const SEDIMENT_METHOD =
  '尿沉渣按每 µL、每高倍视野（/HPF）和每低倍视野（/LPF）计数的基础不同，不能互相换算，也不能画成同一条趋势。'

const URINE_INFLUENCES = [
  '喝水多少、取样时间和尿液的浓淡会影响许多尿检结果。',
  '来月经、取样不够清洁或尿样放置太久，都可能混入杂质或改变结果。',
]
const GENERAL_INFLUENCES = [
  '近期的感染、炎症、喝水多少和一些药物可能影响结果。',
  '比较不同医院的结果之前，先核对单位、方法和参考区间。',
]

/**
 * Keys left out here, such as rbc_urine or urine_ph, fall back to medline_urinalysis, so a new
 * blood indicator needs its own line.
 */
const SOURCES: Partial<Record<string, string>> = {
  crp: 'medline_crp',
  hs_crp: 'medline_crp',
  esr: 'medline_esr',
  ferritin: 'medline_ferritin',
  rf: 'medline_rf',
  aso: 'ucsf_aso',
  c3: 'medline_complement',
  c4: 'medline_complement',
  ch50: 'medline_complement',
  complement_c1q: 'medline_complement',
  creatinine: 'medline_creatinine',
  urine_creatinine: 'medline_creatinine',
  egfr: 'medline_gfr',
  cystatin_c: 'medline_gfr',
  bun: 'medline_bun',
  uric_acid: 'medline_uric_acid',
  beta2_microglobulin_serum: 'mayo_beta2_microglobulin',
  uacr: 'medline_uacr',
  urine_micro_albumin: 'medline_uacr',
  urine_protein_qualitative: 'medline_protein_urine',
  upcr: 'medline_protein_urine',
  urine_protein_quantitative: 'medline_protein_urine',
  urine_protein_24h: 'medline_protein_urine',
}

export function buildActivityRenalUrine(indicator: EducationIndicator): IndicatorEducationEntry {
  const { key, name, specimen } = indicator
  const texts = ACTIVITY_RENAL_URINE_TEXTS[key] ?? {
    measures: `本次样本中的${name}结果`,
    note: `它能为${name}相关的身体状态提供一条记录。`,
  }
  // The texts are spread first, so the method, influences and sources below win over fields of the
  // same name, while a `how` of their own, as hs_crp has, passes through.
  return templateEntry({
    indicator,
    ...texts,
    method: URINE_SEDIMENT_COUNT_KEYS.includes(key) ? SEDIMENT_METHOD : undefined,
    influences: specimen === 'urine' ? URINE_INFLUENCES : GENERAL_INFLUENCES,
    definitionSources: [SOURCES[key] ?? 'medline_urinalysis'],
  })
}
