import { namesAllergies } from '@/store/merge-edits'
import { isRecord } from '@/store/stored-json'

export interface PersonalInfoCustomField {
  id: string
  label: string
  value: string
}

export const GENDERS = { female: '女', male: '男', other: '其他', undisclosed: '不透露' } as const

/** What a report for the doctor says about the person. All texts may be empty. */
export interface PersonalInfo {
  /** Whole years. */
  age: string
  gender: keyof typeof GENDERS
  bloodType: string
  drugAllergies: string
  weightKg: string
  heightCm: string
  notes: string
  customFields: PersonalInfoCustomField[]
}

export const DEFAULT_PERSONAL_INFO: Readonly<PersonalInfo> = normalizePersonalInfo({})

/**
 * Gives equal records equal JSON texts, by which sync tells that nothing has changed. Texts stay whole, however long:
 * those of two phones may have been joined.
 */
export function normalizePersonalInfo(value: unknown): PersonalInfo {
  const info: Partial<Record<keyof PersonalInfo, unknown>> = isRecord(value) ? value : {}
  const fields = readCustomFields(info.customFields)
  const notes = takeOver(
    cleanText(info.notes),
    fields.find(({ label }) => ['其他说明', '备注'].includes(label)),
    (text, own) => text.includes(own),
  )
  const allergies = takeOver(
    cleanText(info.drugAllergies),
    fields.find(({ label }) =>
      ['药物过敏', '药物过敏史', '药品过敏'].includes(label.replace(/\s/g, '')),
    ),
    // "头孢" is more than the "头孢克肟" that begins like it.
    namesAllergies,
  )
  return {
    age: cleanAge(info.age),
    gender: cleanGender(info.gender),
    bloodType: cleanText(info.bloodType),
    drugAllergies: allergies.text,
    weightKg: cleanDecimal(info.weightKg, 500),
    heightCm: cleanDecimal(info.heightCm, 300),
    notes: notes.text,
    customFields: fields.filter((field) => field !== notes.spent && field !== allergies.spent),
  }
}

/**
 * Earlier versions had no place for some texts, and people made a field of their own for them. It goes once
 * the place that there is now holds its text.
 */
function takeOver(
  text: string,
  own: PersonalInfoCustomField | undefined,
  holds: (text: string, own: string) => boolean,
) {
  if (!own) return { text }
  return { text: text || own.value, spent: !text || holds(text, own.value) ? own : undefined }
}

function readCustomFields(value: unknown): PersonalInfoCustomField[] {
  if (!Array.isArray(value)) return []
  return value
    .map((entry: unknown, index) => {
      const field: Partial<Record<keyof PersonalInfoCustomField, unknown>> = isRecord(entry)
        ? entry
        : {}
      return {
        id: cleanText(field.id) || `field-${index + 1}`,
        label: cleanText(field.label),
        value: cleanText(field.value),
      }
    })
    .filter(({ label, value: text }) => label || text)
}

function cleanText(value: unknown) {
  return typeof value === 'string' ? value.trim() : ''
}

function cleanAge(value: unknown) {
  const text = cleanText(value).slice(0, 3)
  return /^\d+$/.test(text) && Number(text) <= 150 ? String(Number(text)) : ''
}

function cleanGender(value: unknown): PersonalInfo['gender'] {
  return value === 'male' || value === 'other' || value === 'undisclosed' ? value : 'female'
}

function cleanDecimal(value: unknown, largest: number) {
  const text = cleanText(value).replace(',', '.')
  const isNumber = /^\d{1,3}(\.\d{1,2})?$/.test(text)
  return isNumber && Number(text) > 0 && Number(text) <= largest ? text : ''
}
