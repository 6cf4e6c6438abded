import {
  findLocalBuiltInUnitConversion,
  type UnitConversionRule,
} from '@/indicators/built-in-unit-conversions'
import { isSameUnit } from '@/indicators/same-unit'
import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import type { ValueKind } from '@/indicators/value-kinds'

/** What decides whether the values of two series may be drawn on one axis. */
export interface MetricLaneProfile {
  valueKind: ValueKind
  specimenFamily: string | null
  standardUnitRaw: string | null
  /** How results that aren't numbers are graded, such as "titer". */
  statusScale: string | null
  methodKeys: readonly string[]
}

export type LaneConflict =
  | 'VALUE_KIND_CONFLICT'
  | 'SPECIMEN_CONFLICT'
  | 'STATUS_SCALE_CONFLICT'
  | 'METHOD_CONFLICT'
  | 'UNIT_NOT_CONVERTIBLE'

export interface LocalMetricCompatibility {
  compatible: boolean
  /** Null when they are compatible. */
  code: LaneConflict | null
}

/**
 * The conversion from the unit of one lane to that of another, or null when there is none or none is
 * needed. Besides the built-in conversions, those of the allowed indicators count, in their own direction.
 */
export function findLocalReviewedUnitConversion(
  from: Pick<MetricLaneProfile, 'standardUnitRaw'>,
  to: Pick<MetricLaneProfile, 'standardUnitRaw'>,
  conversions: readonly UnitConversionRule[],
  allowedIndicatorIds: readonly string[],
): UnitConversionRule | null {
  if (isSameUnit(from.standardUnitRaw, to.standardUnitRaw)) return null
  const reviewed = () =>
    conversions.find(
      (rule) =>
        rule.safeAutoConvert &&
        allowedIndicatorIds.includes(rule.indicatorId) &&
        isSameUnit(rule.fromUnit, from.standardUnitRaw) &&
        isSameUnit(rule.toUnit, to.standardUnitRaw),
    )
  return (
    findLocalBuiltInUnitConversion(from.standardUnitRaw, to.standardUnitRaw) ?? reviewed() ?? null
  )
}

/** Whether values may join a lane by themselves. The first profile is the one that would join. */
export function checkLocalMetricCompatibility(
  joining: MetricLaneProfile,
  lane: MetricLaneProfile,
  conversions: readonly UnitConversionRule[],
  allowedIndicatorIds: readonly string[],
): LocalMetricCompatibility {
  return result(
    findKindConflict(joining, lane) ??
      findSpecimenConflict(joining, lane) ??
      findScaleConflict(joining, lane) ??
      findMethodConflict(joining, lane) ??
      findUnitConflict(joining, lane, conversions, allowedIndicatorIds),
  )
}

/** The same for a lane that the person chose: another specimen or method is theirs to decide. */
export function checkUserConfirmedMetricLaneCompatibility(
  joining: MetricLaneProfile,
  lane: MetricLaneProfile,
  conversions: readonly UnitConversionRule[],
  allowedIndicatorIds: readonly string[],
): LocalMetricCompatibility {
  return result(
    findKindConflict(joining, lane) ??
      findScaleConflict(joining, lane) ??
      findUnitConflict(joining, lane, conversions, allowedIndicatorIds),
  )
}

/** Whether two lanes may stand in one trend, if need be each on a track of its own unit. */
export function allowsSeparateUnitLane({ compatible, code }: LocalMetricCompatibility) {
  return compatible || code === 'UNIT_NOT_CONVERTIBLE'
}

function result(code: LaneConflict | null): LocalMetricCompatibility {
  return { compatible: code === null, code }
}

function findKindConflict(joining: MetricLaneProfile, lane: MetricLaneProfile) {
  return joining.valueKind === lane.valueKind ? null : 'VALUE_KIND_CONFLICT'
}

/** A lane without a specimen fits any. */
function findSpecimenConflict(joining: MetricLaneProfile, lane: MetricLaneProfile) {
  const specimens = [joining, lane].map((profile) =>
    normalizeUserMetricText(profile.specimenFamily),
  )
  return specimens.every(Boolean) && specimens[0] !== specimens[1] ? 'SPECIMEN_CONFLICT' : null
}

function findScaleConflict(joining: MetricLaneProfile, lane: MetricLaneProfile) {
  return joining.statusScale === lane.statusScale ? null : 'STATUS_SCALE_CONFLICT'
}

/** A lane without methods fits any. */
function findMethodConflict(joining: MetricLaneProfile, lane: MetricLaneProfile) {
  const ofJoining = methodsOf(joining)
  const ofLane = methodsOf(lane)
  if (ofJoining.size === 0 || ofLane.size === 0) return null
  const areSame =
    ofJoining.size === ofLane.size && [...ofJoining].every((method) => ofLane.has(method))
  return areSame ? null : 'METHOD_CONFLICT'
}

function methodsOf({ methodKeys }: MetricLaneProfile) {
  return new Set(methodKeys.map(normalizeUserMetricText).filter(Boolean))
}

function findUnitConflict(
  joining: MetricLaneProfile,
  lane: MetricLaneProfile,
  conversions: readonly UnitConversionRule[],
  allowedIndicatorIds: readonly string[],
) {
  const isComparable =
    joining.valueKind !== 'numeric' ||
    isSameUnit(joining.standardUnitRaw, lane.standardUnitRaw) ||
    findLocalReviewedUnitConversion(joining, lane, conversions, allowedIndicatorIds)
  return isComparable ? null : 'UNIT_NOT_CONVERTIBLE'
}
