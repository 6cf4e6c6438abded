import type { PersonalInfo } from '@/account/personal-info'
import type { ExportTrendGroup } from '@/export/trend-read-model'
import type { LabCategory } from '@/indicators/indicator-boards'
import type { ExportObservation } from '@/metrics/metrics-store'
import type { ManualTimelineRecord } from '@/reports/by-hand/manual-record'
import type { MedicalDocument, MedicalRecord } from '@/reports/papers/material-records'

export interface PlacedObservation extends ExportObservation {
  /** The name of the trend that it is on, where that isn't the one of its indicator. */
  ownTrend?: string
  /** No report prints it. */
  isTypedIn?: boolean
}

/** All that one report for the doctor shows. */
export interface ExportPayload {
  /** The day on which it is made, "YYYY-MM-DD". */
  generatedAt: string
  personalInfo: PersonalInfo | null
  /** The app leaves them out; a report with them tells the present illness and the history. */
  medicalRecords: readonly MedicalRecord[]
  /** Newest first. */
  medicalDocuments: readonly MedicalDocument[]
  /** All records written by hand; the medicine plans are among them. */
  medicationPlans: readonly ManualTimelineRecord[]
  /** By hospital, each newest first. */
  observations: readonly PlacedObservation[]
  /** In the order in which they were chosen. */
  selectedTrendCategories: readonly LabCategory[]
  /** Whose units and ranges the charts prefer. */
  trendStandardHospitalName: string | null
  /** As the person left it, line by line. */
  summary: string | null
  questions: readonly string[] | null
  includeQuestionSection: boolean
  /** The app always gives them; a report without them lists the observations instead. */
  organizedLabGroups?: readonly ExportTrendGroup[]
  personalRecordGroups: readonly ExportTrendGroup[]
  includeLabMatrix: boolean
}
