/*
 * Builds entries for clotting and thyroid indicators. Unlike templates that fall back to generic
 * sentences, both builders return undefined when the key has no texts, so callers must handle a
 * missing entry. Otherwise the texts are joined with fixed advice for the family and a source
 * chosen by key.
 */
import type { EducationIndicator, IndicatorEducationEntry } from '@/education/education-entry'
import { templateEntry } from '@/education/entry-builders'
import {
  COAGULATION_TEMPLATE_TEXTS,
  THYROID_TEMPLATE_TEXTS,
} from '@/education/templates/coagulation-and-thyroid-texts'

/** None for a value that nobody has described yet. */
export function buildCoagulation(
  indicator: EducationIndicator,
): IndicatorEducationEntry | undefined {
  const texts = COAGULATION_TEMPLATE_TEXTS[indicator.key]
  if (!texts) return undefined
  const sources: Partial<Record<string, string>> = {
    d_dimer: 'medline_ddimer',
    aptt: 'medline_ptt',
  }
  // The shared method and tier stand after the spread and win over the texts. Here pt gets
  // medline_coagulation, aptt its own source.
  return templateEntry({
    indicator,
    ...texts,
    tier: 'context_specific',
    method: '凝血项目对取样和试剂很敏感，方法不同的结果要结合实验室的报告和服药时间来看。',
    influences: ['抗凝药、试管里血液与抗凝剂的比例、血样放置时间、肝功能和炎症可能影响结果。'],
    definitionSources: [sources[indicator.key] ?? 'medline_coagulation'],
  })
}

/** None for a value that nobody has described yet. */
export function buildThyroid(indicator: EducationIndicator): IndicatorEducationEntry | undefined {
  const texts = THYROID_TEMPLATE_TEXTS[indicator.key]
  if (!texts) return undefined
  // Changes nothing but the source; antibodies share the advice and influences of the hormones.
  const isAntibody = indicator.key === 'tgab' || indicator.key === 'tpoab'
  return templateEntry({
    indicator,
    ...texts,
    tier: 'context_specific',
    how: '甲状腺的几个项目要放在一起看：TSH 和游离激素回答不同层面的问题，总激素还会随结合蛋白变化。',
    influences: [
      '怀孕、急性疾病、取样时间、生物素补充剂和一些药物可能影响甲状腺检查。',
      '甲状腺抗体是免疫背景的记录，不能只凭抗体数值判断目前的甲状腺功能。',
    ],
    definitionSources: [isAntibody ? 'medline_thyroid_antibodies' : 'medline_thyroid'],
  })
}
