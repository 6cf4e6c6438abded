import type { UserMetric, UserMetricOperation } from '@/user-metrics/records'

// The stored rows that trends are computed from, with the columns that the computation reads.

export interface ConceptRow {
  id: string
  display_name: string
  updated_at: string
}

export interface GroupRow {
  id: string
  primary_concept_id: string
  display_name: string
  knowledge_project_key: string | null
  updated_at: string
}

export interface GroupMemberRow {
  group_id: string
  concept_id: string
}

export interface SeriesLinkRow {
  group_id: string
  metric_id: string
  anchor_metric_id: string
  conversion_indicator_id: string | null
  conversion_from_unit: string | null
  conversion_to_unit: string | null
  conversion_multiplier: number | null
  conversion_offset: number | null
}

export interface MetricRow {
  id: string
  concept_id: string
  display_name: string
  value_kind: string
  standard_unit_raw: string | null
  reference_low: number | null
  reference_high: number | null
  status_scale: string | null
  origin_kind: string
  state: UserMetric['state']
  specimen_family: string | null
  /** The text of a JSON list. */
  method_keys: string | null
  merged_into_id: string | null
  linked_indicator_id: string | null
  linked_indicator_key: string | null
  updated_at: string
}

/** What the rows of both kinds of report results have in common. */
interface ReportResultRow {
  membership_id: string
  metric_id: string
  needs_review: number
  observed_at: string
  created_at: string
  raw_value: string | null
  raw_unit: string | null
  raw_flag: string | null
  raw_reference_range: string | null
  normalized_value: number | null
  normalized_unit: string | null
  normalized_ref_low: number | null
  normalized_ref_high: number | null
  hospital_name: string | null
  source_report_id: string | null
  source_report_item_id: string | null
}

export interface CoreObservationRow extends ReportResultRow {
  id: string
  indicator_name_zh: string
  value_kind: string | null
}

export interface PrivateObservationRow extends ReportResultRow {
  observation_id: string
  raw_name: string
  numeric_value: number | null
  ordinal_value: string | null
  category_value: string | null
  method_raw: string | null
}

export interface ManualEntryRow {
  id: string
  metric_id: string
  observed_at: string
  created_at: string
  result_raw: string
  normalized_value: number | null
  normalized_unit: string | null
  reference_low: number | null
  reference_high: number | null
  source_kind: 'manual_self' | 'manual_hospital'
  hospital_name: string | null
  doctor_name: string | null
  department_name: string | null
  note: string | null
}

export interface OperationRow {
  id: string
  type: UserMetricOperation['type']
  source_metric_id: string | null
  target_metric_id: string | null
  payload_json: string
  status: UserMetricOperation['status']
  created_at: string
}

/** Ties a series to a built-in indicator, directly or through one of the person's own concepts. */
export interface IndicatorSourceRow {
  metric_id: string
  indicator_id: string | null
  indicator_key: string | null
  source_kind: 'core_indicator' | 'user_lab_concept'
}
