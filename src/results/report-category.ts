import { t, type TextKey } from '@/ui/locale'

/** What a paper is, for its label and its mark: a lab report's subject, or the kind of a document. */
export type ReportCategory =
  | 'blood'
  | 'urine'
  | 'urine_protein'
  | 'biochemistry'
  | 'immunology'
  | 'thyroid'
  | 'autoantibody'
  | 'coagulation'
  | 'lab_report'
  | 'medical_record'
  | 'prescription'
  | 'procedure'

const SUBCATEGORIES: ReadonlyMap<string, ReportCategory> = new Map([
  ['blood', 'blood'],
  ['urine', 'urine'],
  ['urine_protein', 'urine_protein'],
  ['biochemistry', 'biochemistry'],
  ['immunology', 'immunology'],
  ['thyroid', 'thyroid'],
  ['autoantibody', 'autoantibody'],
  ['coagulation', 'coagulation'],
  ['endocrine', 'thyroid'],
  ['infection', 'immunology'],
])

/** The narrower subject stands first: 24-hour urine protein is no plain urine test. */
const SUBJECTS: readonly (readonly [RegExp, ReportCategory])[] = [
  [/24\s*(?:h|小时)|尿蛋白定量|尿微量白蛋白|尿白蛋白|upcr|uacr|urine protein/, 'urine_protein'],
  [/尿常规|尿沉渣|尿液|尿检|urinalysis|urine/, 'urine'],
  [/甲功|甲状腺|thyroid|tsh|ft3|ft4/, 'thyroid'],
  // "ana" only as a word: it begins "analysis", too.
  [
    /自身抗体|抗核抗体|抗双链|抗心磷脂|(?<![a-z])ana(?![a-z])|dsdna|anca|autoantibod/,
    'autoantibody',
  ],
  [/凝血|d[ -]?二聚体|coagul|aptt|inr/, 'coagulation'],
  [/血常规|血细胞|全血细胞|血象|complete blood|cbc/, 'blood'],
  [
    /生化|肝功|肾功|电解质|血脂|血糖|biochem|chemistry|liver function|renal function/,
    'biochemistry',
  ],
  [/炎症|免疫|补体|免疫球蛋白|crp|esr|immun|complement/, 'immunology'],
]

/** The subcategory is the service's own; the type may be any text that is printed on the paper. */
export function resolveLabReportCategory(
  reportType: string | null | undefined,
  subcategory?: string | null,
): ReportCategory {
  const known = SUBCATEGORIES.get(subcategory?.trim().toLowerCase() ?? '')
  if (known) return known
  const type = reportType?.trim().toLowerCase() ?? ''
  return SUBJECTS.find(([words]) => words.test(type))?.[1] ?? 'lab_report'
}

export function resolveMedicalDocumentCategory(
  documentType: string | null | undefined,
): ReportCategory {
  if (documentType === 'prescription') return 'prescription'
  return documentType === 'procedure_form' ? 'procedure' : 'medical_record'
}

const LABELS: Readonly<Record<ReportCategory, TextKey>> = {
  blood: 'reportCategory.blood',
  urine: 'reportCategory.urine',
  urine_protein: 'reportCategory.urineProtein',
  biochemistry: 'reportCategory.biochemistry',
  immunology: 'reportCategory.immunology',
  thyroid: 'reportCategory.thyroid',
  autoantibody: 'reportCategory.autoantibody',
  coagulation: 'reportCategory.coagulation',
  medical_record: 'reportCategory.medicalRecord',
  prescription: 'reportCategory.prescription',
  procedure: 'reportCategory.procedure',
  lab_report: 'reportCategory.labReport',
}

export const reportCategoryLabel = (category: ReportCategory) => t(LABELS[category])
