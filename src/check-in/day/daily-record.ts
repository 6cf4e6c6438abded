import type { BodySignalEntryInput } from '@/body-signals/signal-entries'
import type { CheckIn, CheckInMedication } from '@/check-in/check-in'
import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import type { LocalPhoto } from '@/check-in/photos/photo-store'
import { isCalendarDate } from '@/store/calendar-days'
import { isSameJson } from '@/store/record-patch'

/** All that one day holds, as it was loaded: what the changes begin from. */
export interface DailyRecordSnapshot {
  userId: string
  date: string
  checkIn: CheckIn | null
  signals: BodySignalEntryInput[]
  photos: DailyRecordPhoto[]
}

export type DailyRecordPhoto = Pick<LocalPhoto, 'id' | 'uri' | 'thumbUri' | 'caption'>

/** What one save changes. Of whatever is absent the day keeps what it holds. */
export interface DailyRecordChanges {
  /** All medicines of the day. */
  medications?: CheckInMedication[]
  /** All answers: those that differ from the snapshot's count as changed. */
  symptoms?: CheckInSymptoms
  note?: string
  /** By preset; null removes what was recorded. */
  signals?: Readonly<Record<string, BodySignalEntryInput | null>>
  /** Their files lie where they stay. */
  addedPhotos?: readonly DailyRecordNewPhoto[]
  removedPhotoIds?: readonly string[]
  photoCaptions?: Readonly<Record<string, string>>
}

export interface DailyRecordNewPhoto {
  uri: string
  /** UTC, ISO 8601. */
  capturedAt: string
  caption: string | null
}

export function isValidRecordDate(date: unknown, today: string): date is string {
  return isCalendarDate(date) && date <= today
}

export function changedSymptomKeys(before: CheckInSymptoms, after: CheckInSymptoms) {
  const keys = new Set([...Object.keys(before), ...Object.keys(after)]) as Set<
    keyof CheckInSymptoms
  >
  return [...keys].filter((key) => !isSameJson(before[key], after[key]))
}

/** Whether the person has told anything in it. That there was no rash is something too. */
export function hasSymptomContent(value: unknown): boolean {
  if (value === undefined || value === null || value === '') return false
  if (Array.isArray(value)) return value.length > 0
  if (typeof value !== 'object') return true
  return Object.entries(value).some(
    ([key, member]) => key !== 'customSignalSnapshots' && hasSymptomContent(member),
  )
}

/** Whether the day tells which doses were taken. Older ones tell only how much. */
export function hasPreciseDoses(
  medication: CheckInMedication,
): medication is CheckInMedication & { takenDoseIndices: number[]; doseAmounts: number[] } {
  const { takenDoseIndices, doseAmounts } = medication
  return Array.isArray(takenDoseIndices) && Array.isArray(doseAmounts) && doseAmounts.length > 0
}
