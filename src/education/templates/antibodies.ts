/*
 * Builds entries for two families of antibodies: autoantibodies and total immunoglobulins with
 * their IgG subclasses. Both builders look up wording by key, fall back to sentences made from the
 * indicator's name, and pass the result to templateEntry. Autoantibodies share one how, method and
 * influences text whatever their key, whereas immunoglobulins switch most fields on whether the
 * key is a subclass.
 */
import type { EducationIndicator, IndicatorEducationEntry } from '@/education/education-entry'
import { templateEntry } from '@/education/entry-builders'
import { AUTOANTIBODY_TEMPLATE_TEXTS } from '@/education/templates/autoantibody-texts'

const AUTOANTIBODY_HOW =
  '先看清针对哪种抗原、属于哪个 Ig 亚型、是定性还是定量，以及用了什么方法；抗原、亚型和结果形式不同，就不能互相代替。'
const AUTOANTIBODY_METHOD =
  '自身抗体检测的试剂、平台、阳性界值和报告单位各不相同。跨医院时以各实验室自己的报告为准，不同平台的数值不连成一条趋势。'
const AUTOANTIBODY_INFLUENCES = [
  '检测方法、阳性界值和样本状态会影响结果的表达方式。',
  '有些抗体会长期存在，更适合当作免疫档案的一部分，而不是追着看升降的数字。',
]

export function buildAutoantibody(indicator: EducationIndicator): IndicatorEducationEntry {
  const texts = AUTOANTIBODY_TEMPLATE_TEXTS[indicator.key] ?? {
    measures: `${indicator.name}记录针对相应抗原的自身抗体信号`,
    note: '它属于自身抗体谱，要结合症状和其他检查一起看。',
  }
  // Fields are picked one by one instead of spread, so a `how` in the texts would not reach the
  // entry. Tier and sources may be set per antibody and have defaults here.
  return templateEntry({
    indicator,
    measures: texts.measures,
    note: texts.note,
    related: texts.related,
    tier: texts.tier ?? 'context_specific',
    how: AUTOANTIBODY_HOW,
    method: AUTOANTIBODY_METHOD,
    influences: AUTOANTIBODY_INFLUENCES,
    definitionSources: texts.sources ?? ['autoantibody_interpretation', 'medline_autoantibody'],
  })
}

const IMMUNOGLOBULIN_MEASURES: Partial<Record<string, string>> = {
  igg: '血清中免疫球蛋白 G 的总浓度；它是血液里最多的一类抗体',
  iga: '血清中免疫球蛋白 A 的总浓度；它主要守在呼吸道和肠道的黏膜上',
  igm: '血清中免疫球蛋白 M 的总浓度；它是遇到新病菌时最早出现的抗体',
  ige: '血清中免疫球蛋白 E 的总浓度；它与过敏有关，但说不出对什么过敏',
  igg1: '血清中 IgG1 亚类的浓度；它约占 IgG 总量的 65%',
  igg2: '血清中 IgG2 亚类的浓度；它约占 IgG 总量的 25%',
  igg3: '血清中 IgG3 亚类的浓度；它只占 IgG 总量的 6% 左右',
  igg4: '血清中 IgG4 亚类的浓度；它是最少的一类，约占 IgG 总量的 4%',
}

const SUBCLASS_HOW =
  '先看 IgG 总量，再看各亚类的构成。亚类和总量回答的问题不同，IgG1 到 IgG4 不能互相代替，也不应简单相加。'
const IMMUNOGLOBULIN_HOW =
  '免疫球蛋白的总量最好与同一实验室的连续结果、感染史和其他几类免疫球蛋白一起看。'
const IMMUNOGLOBULIN_INFLUENCES = [
  '感染、慢性炎症、过敏体质、肝肾状况和一些影响免疫的药物可能让结果变化。',
]
/**
 * Extends the general list, so a change to the immunoglobulin influences reaches the subclasses
 * too.
 */
const SUBCLASS_INFLUENCES = [
  ...IMMUNOGLOBULIN_INFLUENCES,
  '不同检测平台的亚类参考区间可能相差很大。',
]

export function buildImmunoglobulin(indicator: EducationIndicator): IndicatorEducationEntry {
  const { key, name } = indicator
  // The anchors and the required digit keep plain igg out: igg1 to igg4 match, igg does not.
  const isSubclass = /^igg[1-4]$/.test(key)
  // A subclass points to total IgG alone, while a total points to the other totals: igm gets igg,
  // iga and ige. The replace drops the generic word from a subclass name so that the sentence
  // doesn't repeat it; a name without that word stays as it is.
  return templateEntry({
    indicator,
    measures: IMMUNOGLOBULIN_MEASURES[key] ?? `血清中的${name}浓度`,
    note: isSubclass
      ? `它能显示 IgG 总量中 ${name.replace('免疫球蛋白', '')} 这一亚类的水平，帮助补充总 IgG 记录。`
      : `它能记录${name}的整体水平，为免疫背景提供一条线索。`,
    tier: isSubclass ? 'context_specific' : 'routine',
    related: isSubclass ? ['igg'] : ['igg', 'iga', 'igm', 'ige'].filter((other) => other !== key),
    how: isSubclass ? SUBCLASS_HOW : IMMUNOGLOBULIN_HOW,
    influences: isSubclass ? SUBCLASS_INFLUENCES : IMMUNOGLOBULIN_INFLUENCES,
    definitionSources: [
      isSubclass
        ? 'mayo_igg_subclasses'
        : key === 'ige'
          ? 'medline_ige'
          : 'medline_immunoglobulins',
    ],
  })
}
