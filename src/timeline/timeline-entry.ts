import type { CheckInMedication } from '@/check-in/check-in'
import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import type { LocalPhoto } from '@/check-in/photos/photo-store'
import type { ManualTimelineRecord } from '@/reports/by-hand/manual-record'
import type { TimelineVisit } from '@/timeline/timeline-visit'

/** One day of the timeline. What is absent didn't happen on it. */
export interface TimelineEntry {
  /** "YYYY-MM-DD" */
  date: string
  daily?: TimelineDaily
  visits?: readonly TimelineVisit[]
  /** Newest first. */
  manualRecords?: readonly ManualTimelineRecord[]
}

/** What the person told of the day: its check-in, photos and body signals. */
export interface TimelineDaily {
  /** The check-in's, or "photos-" and the date where there is none. */
  id: string
  symptoms: CheckInSymptoms
  medications: readonly CheckInMedication[]
  note: string | null
  /** Oldest first. */
  photos: readonly LocalPhoto[]
}
