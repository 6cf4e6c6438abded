/*
 * Builds entries for blood counts, cell percentages and lymphocyte subsets. Percentages listed in
 * the table below take their own path, with sentences composed from the cell name and a pointer to
 * the absolute count. The other keys start from default sentences that their own texts may
 * override. Source and tier are worked out from the shape of the key before the two paths part.
 */
import type { EducationIndicator, IndicatorEducationEntry } from '@/education/education-entry'
import { templateEntry } from '@/education/entry-builders'
import { BLOOD_COUNT_MEASURES, BLOOD_TEMPLATE_TEXTS } from '@/education/templates/blood-texts'

/** Percentages: the cells as they are named inside a sentence, and the key of their absolute count. */
const BLOOD_PERCENTAGE_CELLS: Partial<Record<string, { cell: string; count?: string }>> = {
  neutrophil_pct: { cell: '中性粒细胞', count: 'neutrophil_count' },
  lymphocyte_pct: { cell: '淋巴细胞', count: 'lymphocyte_count' },
  monocyte_percentage: { cell: '单核细胞', count: 'monocyte_count' },
  eosinophil_percentage: { cell: '嗜酸性粒细胞', count: 'eosinophil_count' },
  basophil_percentage: { cell: '嗜碱性粒细胞', count: 'basophil_count' },
  reticulocyte_pct: { cell: '网织红细胞', count: 'reticulocyte_count' },
  cd3_percentage: { cell: 'CD3+ T 细胞', count: 'cd3_count' },
  cd4_percentage: { cell: 'CD4+ T 细胞', count: 'cd4_count' },
  cd8_percentage: { cell: 'CD8+ T 细胞', count: 'cd8_count' },
  cd19_percentage: { cell: 'CD19+ B 细胞', count: 'cd19_count' },
  nk_cell_percentage: { cell: 'NK 细胞', count: 'nk_cell_count' },
}

/** Whose share isn't told well by the sentence for all percentages. */
const SHARES: Partial<Record<string, string>> = {
  neutrophil_pct: '中性粒细胞在全部白细胞中所占的比例',
  reticulocyte_pct: '网织红细胞在全部红细胞中所占的比例',
}

const PERCENTAGE_INFLUENCES = ['近期的感染、压力、取样时间和一些药物可能改变白细胞的组成。']
const COUNT_INFLUENCES = [
  '感染、炎症、喝水多少、月经或失血以及一些药物可能影响血象。',
  '单次的轻微变化，要和自己的基线以及连续的记录一起看。',
]

/**
 * Subsets and reticulocytes are settled first, then the pattern finds the white cell types in both
 * counts and percentages: monocyte_count gets the differential and the blood count as sources, hgb
 * just the latter.
 */
function definitionSources(key: string) {
  if (isLymphocyteSubset(key)) return ['mayo_lymphocyte_subsets']
  if (key.startsWith('reticulocyte')) return ['medline_reticulocyte']
  if (key === 'haptoglobin') return ['medline_haptoglobin']
  const isDifferential = /neutrophil|lymphocyte|monocyte|eosinophil|basophil/.test(key)
  return isDifferential ? ['medline_blood_differential', 'medline_cbc'] : ['medline_cbc']
}

/**
 * Goes by prefix, so cd4_cd8_ratio counts as a subset along with the counts and percentages.
 */
function isLymphocyteSubset(key: string) {
  return key.startsWith('cd') || key.startsWith('nk_')
}

export function buildBlood(indicator: EducationIndicator): IndicatorEducationEntry {
  const { key, name } = indicator
  const common = {
    indicator,
    definitionSources: definitionSources(key),
    tier: isLymphocyteSubset(key) ? ('context_specific' as const) : ('routine' as const),
  }
  const percentage = BLOOD_PERCENTAGE_CELLS[key]
  // This path returns early, so BLOOD_TEMPLATE_TEXTS is not consulted for these keys.
  // nucleated_rbc_pct is not in the table despite its ending and keeps its own texts below.
  if (percentage) {
    const { cell, count } = percentage
    const isOfRedCells = key === 'reticulocyte_pct'
    // Reticulocytes are a share of red cells, so the white cell total is left out of the advice.
    // For neutrophil_pct the sentence names both the absolute count and the white cell total.
    const counts = isOfRedCells ? '对应绝对计数' : `${count ? '对应绝对计数和' : ''}白细胞总数`
    return templateEntry({
      ...common,
      measures: SHARES[key] ?? `${cell}占白细胞或相应淋巴细胞群的比例`,
      note: `它能记录${cell}在本次细胞群中的相对占比。`,
      related: count ? ['wbc', count] : ['wbc'],
      how: `百分比会同时受到其他细胞数量变化影响，应结合${counts}查看；百分比与绝对计数不能混成同一条趋势。`,
      influences: isOfRedCells ? COUNT_INFLUENCES : PERCENTAGE_INFLUENCES,
    })
  }
  // The order of the spreads matters: the texts come after the defaults and the common tier, so
  // haptoglobin can set its own tier. Influences come last and stay the same for all of these
  // keys. Spreading undefined for a key without texts, such as wbc, adds nothing.
  return templateEntry({
    ...common,
    measures: BLOOD_COUNT_MEASURES[key] ?? `血液中的${name}结果`,
    note: `它能记录${name}的当前水平和连续变化，为血象随访提供一条线索。`,
    ...BLOOD_TEMPLATE_TEXTS[key],
    influences: COUNT_INFLUENCES,
  })
}
