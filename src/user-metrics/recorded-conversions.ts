import type { UnitConversionStep, UserMetricOperation } from '@/user-metrics/records'

/** The conversions that an operation recorded for values of one series in another. */
export function findRecordedSteps(
  { payload }: Pick<UserMetricOperation, 'payload'>,
  fromId: string,
  toId: string,
) {
  return payload.unitConversions.filter(
    (step) => step.sourceMetricId === fromId && step.targetMetricId === toId && isUsable(step),
  )
}

/**
 * By typed-in value: how it reached the series that it is stored under, which its newest move tells. The
 * operations are those that hold, oldest first.
 */
export function findPathsOfMovedEntries(
  operations: readonly Pick<UserMetricOperation, 'type' | 'payload'>[],
) {
  return new Map(
    operations
      .filter(({ type }) => type === 'reassign')
      .flatMap(({ payload }) => payload.manualEntryMoves)
      // Nothing has looked into the stored moves before.
      .map(({ id, conversionPath }) => [id, conversionPath?.filter(isUsable) ?? []]),
  )
}

function isUsable({ multiplier, offset }: UnitConversionStep) {
  return Number.isFinite(multiplier) && Number.isFinite(offset)
}
