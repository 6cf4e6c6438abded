import { t, type TextKey } from '@/ui/locale'

/** What the service calls a type, with "_" for blanks and hyphens. */
const TYPE_TOKENS: readonly (readonly [readonly string[], TextKey])[] = [
  [['lab_report', 'laboratory_report', 'lab', 'report', 'test_report'], 'report.defaultType'],
  [['blood_test', 'cbc', 'complete_blood_count'], 'report.blood'],
  [['urine_test', 'urinalysis', 'urine_report'], 'report.urine'],
  [['biochemistry', 'biochem', 'chemistry_panel'], 'report.biochemistry'],
  [['immunology', 'immune_report', 'autoantibody'], 'report.immunology'],
  [['coagulation', 'coagulation_test'], 'report.coagulation'],
  [['medical_record', 'outpatient_record'], 'report.medicalRecord'],
  [['prescription'], 'report.prescription'],
  [['procedure_form'], 'report.procedure'],
  [['other', 'unknown', 'null', 'none'], 'report.defaultType'],
]

const TYPE_WORDS: readonly (readonly [RegExp, TextKey])[] = [
  [/cbc|complete blood/i, 'report.blood'],
  [/urinalysis|urine/i, 'report.urine'],
  [/biochem|chemistry/i, 'report.biochemistry'],
  [/immun|antibody/i, 'report.immunology'],
  [/coagul|aptt|(?<![a-z])pt(?![a-z])/i, 'report.coagulation'],
  [/outpatient|medical record/i, 'report.medicalRecord'],
  // A token of the service that this version doesn't know.
  [/^[a-z]+(?:_[a-z]+)+$/i, 'report.defaultType'],
]

/** A type that is printed in Chinese, or in English words that aren't known, is shown as it stands. */
export function formatReportType(reportType: string | null | undefined) {
  const text = reportType?.trim()
  if (!text) return t('report.defaultType')
  if (/[\u4E00-\u9FFF]/.test(text)) return text
  const token = text.toLowerCase().replace(/[\s-]+/g, '_')
  const [, key] =
    TYPE_TOKENS.find(([tokens]) => tokens.includes(token)) ??
    TYPE_WORDS.find(([words]) => words.test(text)) ??
    []
  return key ? t(key) : text
}

const STATUS_LABELS: ReadonlyMap<string | null | undefined, TextKey> = new Map([
  ['verified', 'report.saved'],
  ['partially_verified', 'report.saved'],
  ['client_archived', 'report.saved'],
  ['needs_review', 'report.pendingSave'],
  ['pending_sync', 'report.organizing'],
  ['needs_attention', 'report.needsAttention'],
  ['extracted', 'report.extracted'],
  ['extracting', 'report.extracting'],
  ['processing', 'report.extracting'],
  ['uploaded', 'report.uploaded'],
  ['failed', 'report.failed'],
  ['medical_record', 'report.record'],
])

/** The state of a report on the service or on this phone. */
export const formatReportStatus = (status: string | null | undefined) =>
  t(STATUS_LABELS.get(status) ?? 'report.pending')

const SPECIMEN_LABELS: ReadonlyMap<string | undefined, TextKey> = new Map([
  ['blood', 'specimen.blood'],
  ['serum', 'specimen.serum'],
  ['plasma', 'specimen.plasma'],
  ['urine', 'specimen.urine'],
  ['stool', 'specimen.stool'],
  ['other', 'specimen.other'],
])

export function specimenFamilyLabel(family: string | null | undefined) {
  const key = SPECIMEN_LABELS.get(family?.trim().toLowerCase())
  return key ? t(key) : null
}
