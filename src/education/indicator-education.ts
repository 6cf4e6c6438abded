import { AUTHORED_ANTIBODIES } from '@/education/authored/antibodies'
import { AUTHORED_BLOOD } from '@/education/authored/blood'
import { COMPLEMENT_AND_INFLAMMATION } from '@/education/authored/complement-and-inflammation'
import { KIDNEY } from '@/education/authored/kidney'
import { AUTHORED_SYSTEMIC } from '@/education/authored/systemic'
import { URINALYSIS } from '@/education/authored/urinalysis'
import type {
  AuthoredEducationSet,
  EducationIndicator,
  IndicatorEducationEntry,
} from '@/education/education-entry'
import { EDUCATION_INDICATORS } from '@/education/education-indicators'
import { EDUCATION_SOURCES, type EducationSource } from '@/education/education-sources'
import { buildAuthored, educationBlocks, kindFor } from '@/education/entry-builders'
import { buildActivityRenalUrine } from '@/education/templates/activity-renal-urine'
import { buildAutoantibody, buildImmunoglobulin } from '@/education/templates/antibodies'
import { buildBiochemistry } from '@/education/templates/biochemistry'
import { buildBlood } from '@/education/templates/blood'
import { buildCoagulation, buildThyroid } from '@/education/templates/coagulation-and-thyroid'

export const INDICATOR_EDUCATION_DISCLAIMER = '仅用于帮助理解检查记录，不构成医疗建议。'
export const INDICATOR_REFERENCE_NOTE =
  '参考区间会随实验室、方法、标本以及年龄或性别等条件变化。请以每次原始报告为准，不用新的参考区间重新判断旧结果。'

const AUTHORED_CONTENT: Partial<AuthoredEducationSet> = {
  ...COMPLEMENT_AND_INFLAMMATION,
  ...KIDNEY,
  ...URINALYSIS,
  ...AUTHORED_ANTIBODIES,
  ...AUTHORED_BLOOD,
  ...AUTHORED_SYSTEMIC,
}

type TemplateBuilder = (indicator: EducationIndicator) => IndicatorEducationEntry | undefined

const TEMPLATE_BUILDERS: Partial<Record<string, TemplateBuilder>> = {
  autoantibody: buildAutoantibody,
  complete_blood_count: buildBlood,
  immunoglobulin: buildImmunoglobulin,
  coagulation: buildCoagulation,
  thyroid: buildThyroid,
  complement: buildActivityRenalUrine,
  inflammation: buildActivityRenalUrine,
  renal_function: buildActivityRenalUrine,
  urinalysis: buildActivityRenalUrine,
  urine_protein_quantification: buildActivityRenalUrine,
  electrolyte_metabolic: buildBiochemistry,
  lipid: buildBiochemistry,
  liver_function: buildBiochemistry,
  vital_signs: buildBiochemistry,
}

const MOST_RELATED = 9

export function buildEducationCatalog(): Map<string, IndicatorEducationEntry> {
  const entries = new Map<string, IndicatorEducationEntry>()
  for (const indicator of EDUCATION_INDICATORS) {
    const authored = AUTHORED_CONTENT[indicator.key]
    const entry = authored
      ? buildAuthored(indicator, kindFor(indicator), authored)
      : TEMPLATE_BUILDERS[indicator.category]?.(indicator)
    if (entry) entries.set(indicator.key, entry)
  }
  return withReverseLinks(entries)
}

/** Whoever names a value is also named by it, as far as there is room. */
function withReverseLinks(entries: Map<string, IndicatorEducationEntry>) {
  const namedBy = new Map<string, Set<string>>()
  for (const [key, entry] of entries) {
    for (const related of entry.relatedIndicatorKeys) {
      namedBy.set(related, (namedBy.get(related) ?? new Set()).add(key))
    }
  }
  return new Map(
    Array.from(entries, ([key, entry]) => {
      const own = entry.relatedIndicatorKeys
      const others = [...(namedBy.get(key) ?? [])].filter((other) => !own.includes(other))
      return [key, { ...entry, relatedIndicatorKeys: [...own, ...others].slice(0, MOST_RELATED) }]
    }),
  )
}

const NAMES = new Map(EDUCATION_INDICATORS.map(({ key, name }) => [key, name]))

export const INDICATOR_EDUCATION: ReadonlyMap<string, IndicatorEducationEntry> =
  buildEducationCatalog()

export function getIndicatorEducation(key: string): IndicatorEducationEntry | undefined {
  return INDICATOR_EDUCATION.get(key)
}

export function getEducationIndicatorName(key: string): string {
  return NAMES.get(key) ?? key
}

/** The sources of all texts of an entry, in the order in which these first name them. */
export function getEducationSources(entry: IndicatorEducationEntry): EducationSource[] {
  const ids = new Set(educationBlocks(entry).flatMap((block) => block.sourceIds))
  return [...ids].flatMap((id) => EDUCATION_SOURCES[id] ?? [])
}

/** The number that stands behind a text for each of its sources. */
export function getSourceMarkers(entry: IndicatorEducationEntry): Map<string, number> {
  return new Map(getEducationSources(entry).map(({ id }, index) => [id, index + 1]))
}
