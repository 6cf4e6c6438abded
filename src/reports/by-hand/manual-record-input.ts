import {
  isManualTimelineRecordType,
  type ManualTimelineRecordType,
} from '@/reports/by-hand/manual-record'
import { isCalendarDate } from '@/store/calendar-days'

/** A record as its form gives it. Blank texts and missing lists count as none. */
export interface ManualTimelineRecordInput {
  type: string
  date: string
  title?: string | null
  hospitalName?: string | null
  departmentName?: string | null
  doctorName?: string | null
  examinationNotes?: string | null
  notes?: string | null
  medications?: readonly MedicationInput[]
  /** All pictures in their order: those that the record has by id, new ones by file. */
  attachmentOrder?: readonly AttachmentInput[]
}

interface MedicationInput {
  /** Absent for a new line. */
  id?: string
  name: string
  strength?: string | null
  directions?: string | null
}

export interface AttachmentInput {
  attachmentId?: string
  sourceUri?: string
}

/** Gives the record as it is stored. The first check that fails decides what the person reads. */
export function normalizeManualRecordInput(input: ManualTimelineRecordInput, today: string) {
  const { type, date, medications = [], attachmentOrder = [] } = input
  if (!isManualTimelineRecordType(type)) throw new Error('MANUAL_TIMELINE_TYPE_INVALID')
  const lines = medications.map(({ id, name, strength, directions }) => ({
    id,
    name: cleanRequired(name, 'MANUAL_TIMELINE_MEDICATION_NAME_REQUIRED'),
    strength: cleanOptional(strength),
    directions: cleanRequired(directions, 'MANUAL_TIMELINE_MEDICATION_DIRECTIONS_REQUIRED'),
  }))
  if (!isCalendarDate(date)) throw new Error('MANUAL_TIMELINE_DATE_INVALID')
  if (date > today) throw new Error('MANUAL_TIMELINE_DATE_IN_FUTURE')
  const record = {
    type,
    date,
    title: cleanOptional(input.title),
    hospitalName: cleanOptional(input.hospitalName),
    departmentName: cleanOptional(input.departmentName),
    doctorName: cleanOptional(input.doctorName),
    examinationNotes: cleanOptional(input.examinationNotes),
    notes: cleanOptional(input.notes),
    medications: lines,
    attachmentOrder,
  }
  const pictures = attachmentOrder.map(({ attachmentId, sourceUri }) => {
    if (Boolean(attachmentId) === Boolean(sourceUri)) {
      throw new Error('MANUAL_TIMELINE_ATTACHMENT_INVALID')
    }
    return attachmentId ? `id ${attachmentId}` : `file ${sourceUri}`
  })
  if (hasRepeated(pictures)) throw new Error('MANUAL_TIMELINE_ATTACHMENT_DUPLICATE')
  CONTENT_CHECKS[type](record)
  return record
}

type NormalizedInput = ReturnType<typeof normalizeManualRecordInput>

const CONTENT_CHECKS: Record<
  ManualTimelineRecordType,
  (record: Pick<NormalizedInput, 'title' | 'notes' | 'medications' | 'attachmentOrder'>) => void
> = {
  medication_plan({ medications }) {
    if (medications.length === 0) throw new Error('MANUAL_TIMELINE_MEDICATION_REQUIRED')
    if (hasRepeated(medications.map(({ name }) => medicationNameKey(name)))) {
      throw new Error('MANUAL_TIMELINE_MEDICATION_DUPLICATE')
    }
  },
  visit_record({ title }) {
    if (!title) throw new Error('MANUAL_TIMELINE_VISIT_TITLE_REQUIRED')
  },
  symptom_record({ notes, attachmentOrder }) {
    if (!notes && attachmentOrder.length === 0) {
      throw new Error('MANUAL_TIMELINE_SYMPTOM_CONTENT_REQUIRED')
    }
  },
}

/** On one line; null when nothing is left. */
export function cleanOptional(text: string | null | undefined) {
  return text?.trim().replace(/\s+/g, ' ') || null
}

function cleanRequired(text: string | null | undefined, code: string) {
  const cleaned = cleanOptional(text)
  if (!cleaned) throw new Error(code)
  return cleaned
}

/** Names with the same key are the same medicine. */
export function medicationNameKey(name: string) {
  return (cleanOptional(name) ?? '').toLowerCase()
}

function hasRepeated(keys: readonly string[]) {
  return new Set(keys).size < keys.length
}
