/**
 * One conversion between two series, as the journal of changes keeps it: a value in `toUnit` is the value
 * in `fromUnit` times `multiplier` plus `offset`.
 */
export interface UnitConversionStep {
  sourceMetricId: string
  targetMetricId: string
  /** Whose conversion it is: an indicator's, or a built-in one such as "builtin:mass". */
  indicatorId: string
  fromUnit: string
  toUnit: string
  multiplier: number
  offset: number
}

/** Two series that became one: the values of the absorbed series are drawn in the survivor. */
export interface MetricMergePair {
  absorbedMetricId: string
  survivorMetricId: string
}
