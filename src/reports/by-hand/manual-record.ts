/** What a person writes on their timeline by hand, beside the papers that were read for them. */
export const MANUAL_TIMELINE_RECORD_TYPES = [
  'medication_plan',
  'visit_record',
  'symptom_record',
] as const

export type ManualTimelineRecordType = (typeof MANUAL_TIMELINE_RECORD_TYPES)[number]

export interface ManualTimelineRecord {
  id: string
  type: ManualTimelineRecordType
  /** "YYYY-MM-DD" */
  date: string
  title: string | null
  hospitalName: string | null
  departmentName: string | null
  doctorName: string | null
  examinationNotes: string | null
  notes: string | null
  medications: readonly ManualTimelineMedication[]
  attachments: readonly ManualTimelineAttachment[]
  createdAt: string
  updatedAt: string
}

export interface ManualTimelineMedication {
  id: string
  recordId: string
  name: string
  strength: string | null
  directions: string | null
  /** From 0. */
  position: number
  createdAt: string
  updatedAt: string
}

export interface ManualTimelineAttachment {
  id: string
  recordId: string
  /** Empty where the picture stayed on another phone. */
  imageUri: string
  /** From 0. */
  position: number
  createdAt: string
  updatedAt: string
}

export function isManualTimelineRecordType(type: unknown): type is ManualTimelineRecordType {
  return MANUAL_TIMELINE_RECORD_TYPES.some((known) => known === type)
}
