import { isSameUnit } from '@/indicators/same-unit'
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
function findPathsOfMovedEntries(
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

/** A series as far as its merges go. */
interface MergedSeries {
  standardUnitRaw: string | null
  mergedIntoId: string | null
}

/**
 * Finds how a typed-in value, which keeps its unit, is read in the series that draws it now: through its moves,
 * and the merges since. Null when a conversion is missing, or the merges lead elsewhere. The operations are
 * those that hold, oldest first.
 */
export function createManualEntryPaths<Step>(
  operations: readonly Pick<UserMetricOperation, 'type' | 'payload'>[],
  findSeries: (id: string) => MergedSeries | undefined,
  /** The conversion that holds for the two today. */
  findConversion: (fromId: string, toId: string) => Step | null | undefined,
) {
  const pathsOfMoves = findPathsOfMovedEntries(operations)

  // Most merges join series of one unit, so the journal is rarely searched for steps.
  let recordedSteps: ReadonlyMap<string, UnitConversionStep> | undefined
  const pairKey = (fromId: string, toId: string) => `${fromId} ${toId}`

  /** The conversion that the two were last joined by goes before that of today. */
  function convert(fromId: string, toId: string) {
    recordedSteps ??= new Map(
      operations
        .flatMap(({ payload }) => payload.unitConversions.filter(isUsable))
        .map((step) => [pairKey(step.sourceMetricId, step.targetMetricId), step]),
    )
    return recordedSteps.get(pairKey(fromId, toId)) ?? findConversion(fromId, toId)
  }

  return function findPath(entryId: string, storedIn: string, drawnIn: string) {
    const path: (UnitConversionStep | Step)[] = [...(pathsOfMoves.get(entryId) ?? [])]
    const passed = new Set<string>()
    let id = storedIn
    while (id !== drawnIn) {
      const series = findSeries(id)
      const survivor = series?.mergedIntoId ? findSeries(series.mergedIntoId) : undefined
      if (!series?.mergedIntoId || !survivor || passed.has(id)) return null
      passed.add(id)
      if (!isSameUnit(series.standardUnitRaw, survivor.standardUnitRaw)) {
        const step = convert(id, series.mergedIntoId)
        if (!step) return null
        path.push(step)
      }
      id = series.mergedIntoId
    }
    return path
  }
}

function isUsable({ multiplier, offset }: UnitConversionStep) {
  return Number.isFinite(multiplier) && Number.isFinite(offset)
}
