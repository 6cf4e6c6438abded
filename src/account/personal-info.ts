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

/** Gives equal records equal JSON texts, by which sync tells that nothing has changed. */
export function normalizePersonalInfo(value: unknown): PersonalInfo {
  const info: Partial<Record<keyof PersonalInfo, unknown>> = isRecord(value) ? value : {}
  const fields = readCustomFields(info.customFields)
  const notes = takeOver(cleanText(info.notes, 500), fields, ({ label }) =>
    ['其他说明', '备注'].includes(label),
  )
  const allergies = takeOver(cleanText(info.drugAllergies, 240), fields, ({ label }) =>
    ['药物过敏', '药物过敏史', '药品过敏'].includes(label.replace(/\s/g, '')),
  )
  return {
    age: cleanAge(info.age),
    gender: cleanGender(info.gender),
    bloodType: cleanText(info.bloodType, 20),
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
  fields: PersonalInfoCustomField[],
  isOwnField: (field: PersonalInfoCustomField) => boolean,
) {
  const own = fields.find(isOwnField)
  if (!own) return { text }
  return { text: text || own.value, spent: text.includes(own.value) || !text ? own : undefined }
}

function readCustomFields(value: unknown): PersonalInfoCustomField[] {
  if (!Array.isArray(value)) return []
  return value
    .slice(0, 12)
    .map((entry: unknown, index) => {
      const field: Partial<Record<keyof PersonalInfoCustomField, unknown>> = isRecord(entry)
        ? entry
        : {}
      return {
        id: cleanText(field.id, 80) || `field-${index + 1}`,
        label: cleanText(field.label, 24),
        value: cleanText(field.value, 120),
      }
    })
    .filter(({ label, value: text }) => label || text)
}

function cleanText(value: unknown, longest: number) {
  return typeof value === 'string' ? value.trim().slice(0, longest) : ''
}

function cleanAge(value: unknown) {
  const text = cleanText(value, 3)
  return /^\d+$/.test(text) && Number(text) <= 150 ? String(Number(text)) : ''
}

function cleanGender(value: unknown): PersonalInfo['gender'] {
  return value === 'male' || value === 'other' || value === 'undisclosed' ? value : 'female'
}

function cleanDecimal(value: unknown, largest: number) {
  const text = cleanText(value, 12).replace(',', '.')
  const isNumber = /^\d{1,3}(\.\d{1,2})?$/.test(text)
  return isNumber && Number(text) > 0 && Number(text) <= largest ? text : ''
}
