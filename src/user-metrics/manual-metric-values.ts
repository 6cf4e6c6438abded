import { parseMetricNumericInput } from '@/indicators/printed-numbers'
import { isBoundedNumericRaw, isRangeShapedResult } from '@/indicators/value-classification'
import type { ValueKind } from '@/indicators/value-kinds'
import { clock } from '@/platform/clock'
import type { ManualMetricEntry } from '@/user-metrics/records'

/** A value as the person typed it in. */
export interface ManualMetricEntryInput extends Omit<
  ManualMetricEntry,
  'id' | 'observedAt' | 'createdAt' | 'updatedAt'
> {
  /** "YYYY-MM-DD", the day as the person sees it. */
  observedDate: string
}

/** Checks a typed-in value against the kind of its series, and gives what is stored of it. */
export function prepareManualMetricEntryValues(
  input: ManualMetricEntryInput,
  valueKind: ValueKind,
): Omit<
  ManualMetricEntry,
  'id' | 'metricId' | 'inputKind' | 'sourceKind' | 'createdAt' | 'updatedAt'
> {
  const isNumeric = input.inputKind === 'numeric'
  if (isNumeric !== (valueKind === 'numeric')) throw new Error('MANUAL_METRIC_KIND_MISMATCH')
  const resultRaw = input.resultRaw.trim()
  if (!resultRaw) throw new Error('MANUAL_METRIC_VALUE_REQUIRED')

  // Results such as "<5" and "3-5" are kept as they are, without a number to draw.
  const isWithoutNumber = isBoundedNumericRaw(resultRaw) || isRangeShapedResult(resultRaw)
  const typedValue = isWithoutNumber ? null : checkNumber(input.normalizedValue)
  const normalizedValue =
    typedValue === null ? null : (parseMetricNumericInput(resultRaw) ?? typedValue)
  if (isNumeric && normalizedValue === null && !isWithoutNumber) {
    throw new Error('MANUAL_METRIC_NUMBER_INVALID')
  }
  if (!isNumeric && normalizedValue !== null) throw new Error('MANUAL_METRIC_KIND_MISMATCH')

  const referenceLow = checkNumber(input.referenceLow)
  const referenceHigh = checkNumber(input.referenceHigh)
  if (referenceLow !== null && referenceHigh !== null && referenceLow > referenceHigh) {
    throw new Error('MANUAL_METRIC_REFERENCE_INVALID')
  }

  const isFromHospital = input.sourceKind === 'manual_hospital'
  const hospitalName = isFromHospital ? trimmed(input.hospitalName) : null
  if (isFromHospital && !hospitalName) throw new Error('MANUAL_METRIC_HOSPITAL_REQUIRED')
  return {
    observedAt: localManualMetricDateToIso(input.observedDate),
    resultRaw,
    normalizedValue,
    normalizedUnit: isNumeric ? trimmed(input.normalizedUnit) : null,
    referenceLow: isNumeric ? referenceLow : null,
    referenceHigh: isNumeric ? referenceHigh : null,
    hospitalName,
    doctorName: isFromHospital ? trimmed(input.doctorName) : null,
    departmentName: isFromHospital ? trimmed(input.departmentName) : null,
    note: isFromHospital ? null : trimmed(input.note),
  }
}

function checkNumber(value: number | null) {
  if (value !== null && !Number.isFinite(value)) throw new Error('MANUAL_METRIC_NUMBER_INVALID')
  return value
}

function trimmed(text: string | null) {
  return text?.trim() || null
}

/** The moment at which the day began where the person is. */
export function localManualMetricDateToIso(date: string) {
  const [year, month, day] = (/^(\d{4})-(\d\d)-(\d\d)$/.exec(date) ?? []).slice(1).map(Number)
  const midnight = new Date(year ?? NaN, (month ?? NaN) - 1, day)
  const isRealDay =
    midnight.getFullYear() === year &&
    midnight.getMonth() + 1 === month &&
    midnight.getDate() === day
  if (!isRealDay) throw new Error('MANUAL_METRIC_DATE_INVALID')
  if (midnight.getTime() > clock.now()) throw new Error('MANUAL_METRIC_DATE_IN_FUTURE')
  return midnight.toISOString()
}
