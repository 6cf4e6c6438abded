import type { UnitConversionRule } from '@/indicators/built-in-unit-conversions'

export type LabFamily =
  | 'complete_blood_count'
  | 'autoantibody'
  | 'urinalysis'
  | 'liver_function'
  | 'electrolyte_metabolic'
  | 'thyroid'
  | 'renal_function'
  | 'coagulation'
  | 'inflammation'
  | 'complement'
  | 'urine_protein_quantification'
  | 'immunoglobulin'

export type MetricsBoard =
  | 'activity'
  | 'renal'
  | 'blood'
  | 'inflammation'
  | 'medication_metabolic'
  | 'pregnancy'

/** One laboratory indicator that the app knows by itself. */
export interface IndicatorCatalogEntry {
  key: string
  category: LabFamily
  displayNameZh: string
  displayNameEn: string
  abbreviation: string
  specimen: 'serum' | 'blood' | 'urine' | 'plasma'
  canonicalUnit: string | null
  displayCategory: MetricsBoard | null
  valueType: 'numeric' | 'qualitative' | 'titer'
  /** Joins indicators that belong on one trend. */
  projectKey: string | null
  trendRole: 'activity' | 'diagnostic' | null
  /** Its values become points of the indicator's own trend. */
  trendable: boolean
  sortOrder: number
  aliases: readonly string[]
  unitConversions: readonly CatalogUnitConversion[]
}

export type CatalogUnitConversion = Omit<UnitConversionRule, 'indicatorId'>
