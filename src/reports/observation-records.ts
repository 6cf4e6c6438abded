import type { ValueKind } from '@/indicators/value-kinds'

/** A saved lab report, without its lines. */
export interface LocalLabReport {
  id: string
  /** What observations, memberships and the report's material refer to. */
  serverId: string
  imageUri: string | null
  hospitalName: string | null
  reportDate: string | null
  reportType: string | null
  departmentName: string | null
  doctorName: string | null
  status: string
  createdAt: string
  reviewSnapshotJson: string | null
}

/** One result on the trend of a built-in indicator. */
export interface LocalObservation {
  id: string
  indicatorId: string | null
  indicatorKey: string | null
  indicatorNameZh: string
  displayCategory: string | null
  canonicalUnit: string | null
  observedAt: string
  valueKind: ValueKind
  rawValue: string | null
  rawUnit: string | null
  rawFlag: string | null
  rawReferenceRange: string | null
  normalizedValue: number | null
  normalizedUnit: string | null
  normalizedRefLow: number | null
  normalizedRefHigh: number | null
  hospitalName: string | null
  reportType: string | null
  sourceReportId: string | null
  sourceReportItemId: string | null
  /** Only where the query asked for it. */
  reportImageUri: string | null
  verificationStatus: string
  createdAt: string
}

/** An observation as a chart draws it. */
export interface ObsPoint {
  id: string
  observedAt: string
  rawName: string
  rawValue: string | null
  rawUnit: string | null
  rawReferenceRange: string | null
  rawFlag: string | null
  normalizedValue: number | null
  normalizedUnit: string | null
  normalizedReferenceLow: number | null
  normalizedReferenceHigh: number | null
  verificationStatus: string
  hospitalName: string | null
}

/** An observation as lists and cards show it. */
export interface ObsSummary extends ObsPoint {
  valueKind: ValueKind
  /** False for results such as "<0.5", which have no place on a line. */
  chartable: boolean
  sourceReportId: string | null
  reportImageUri: string | null
  sourceKind: 'report'
}
