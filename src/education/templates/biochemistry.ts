/*
 * Builds entries for liver, metabolic, mineral, lipid, iron, vitamin and blood pressure
 * indicators. The key selects the texts, or generic ones with the indicator's name, and a separate
 * lookup finds the source. Membership in the iron and B vitamin list sets both the tier and the
 * influences.
 */
import type { EducationIndicator, IndicatorEducationEntry } from '@/education/education-entry'
import { templateEntry } from '@/education/entry-builders'
import { BIOCHEMISTRY_TEMPLATE_TEXTS } from '@/education/templates/biochemistry-texts'

/**
 * Used twice: for the medline_iron source and, through the longer list below, for tier and
 * influences. A key added here changes all three.
 */
const IRON = ['serum_iron', 'transferrin', 'tibc', 'uibc', 'transferrin_saturation']
const IRON_AND_B_VITAMINS = [...IRON, 'vitamin_b12', 'serum_folate']

const HOW =
  '先对照本次报告上的参考区间，再和相关项目以及连续的记录一起看；单位或标本不同的数值不连成一条线。'
const IRON_INFLUENCES = [
  '近期的饮食、补充剂、取样时间、炎症以及月经或其他失血，都可能影响结果。',
  '铁蛋白会随炎症变化，血清铁一天之内起伏很大，所以铁的几个项目要放在一起看。',
]
const GENERAL_INFLUENCES = [
  '饮食、是否空腹、运动、喝水多少、血样质量和一些药物可能影响结果。',
  '一般生化项目并不是狼疮特有的，变化的原因要结合整体情况来看。',
]

const LIVER = [
  'alt',
  'ast',
  'albumin',
  'total_bilirubin',
  'direct_bilirubin',
  'indirect_bilirubin',
  'total_protein',
  'globulin',
  'ag_ratio',
  'prealbumin',
  'alp',
  'ggt',
  'ldh',
]
const SOURCES: [source: string, keys: string[]][] = [
  ['medline_liver', LIVER],
  ['medline_ck', ['ck']],
  ['medline_lipids', ['triglycerides', 'total_cholesterol', 'hdl', 'ldl']],
  ['medline_iron', IRON],
  ['medline_vitamin_b', ['vitamin_b12', 'serum_folate']],
  ['medline_hba1c', ['hba1c']],
  ['medline_vitamin_d', ['vitamin_d']],
  ['medline_homocysteine', ['homocysteine']],
  ['medline_blood_pressure', ['sbp', 'dbp']],
]

function definitionSources(key: string) {
  // The first group that contains the key wins, so a key should stand in one group. For example,
  // ldh gives medline_liver, and sodium, which is in none, gives medline_cmp.
  return [SOURCES.find(([, keys]) => keys.includes(key))?.[0] ?? 'medline_cmp']
}

export function buildBiochemistry(indicator: EducationIndicator): IndicatorEducationEntry {
  const { key, name } = indicator
  const texts = BIOCHEMISTRY_TEMPLATE_TEXTS[key] ?? {
    measures: `血液中的${name}结果`,
    note: `它能为${name}相关的代谢或器官功能提供一条线索。`,
  }
  const isIronOrVitamin = IRON_AND_B_VITAMINS.includes(key)
  // The shared fields follow the spread, so a tier or `how` written in the texts would be replaced
  // here.
  return templateEntry({
    indicator,
    ...texts,
    tier: isIronOrVitamin ? 'context_specific' : 'routine',
    how: HOW,
    influences: isIronOrVitamin ? IRON_INFLUENCES : GENERAL_INFLUENCES,
    definitionSources: definitionSources(key),
  })
}
