import type { UnitConversionRule } from '@/indicators/built-in-unit-conversions'
import { findLocalReviewedUnitConversion } from '@/indicators/lane-compatibility'
import type { ConversionStep } from '@/trends/numeric-display'
import type {
  IndicatorSourceRow,
  ManualEntryRow,
  MetricRow,
  OperationRow,
  SeriesLinkRow,
} from '@/trends/trend-rows'
import { parsePayload } from '@/user-metrics/operation-payload'
import { createManualEntryPaths, findRecordedSteps } from '@/user-metrics/recorded-conversions'
import type { UserMetricOperation } from '@/user-metrics/records'

/** The conversions from the unit that a value was recorded in to that of a series, in their order. */
export type ConversionPath = readonly ConversionStep[]

/** A change of the trends, as the journal tells it. */
export type JournalledOperation = Omit<UserMetricOperation, 'undoneAt'>

export interface ConversionPaths {
  /** For a result of a report: `metric_id` is the series that it belongs to now, which may be merged into another. */
  evidenceConversionPath: (
    membership: { membership_id: string; metric_id: string },
    seriesMetricId: string,
  ) => ConversionPath
  /** For a value that the person typed in, in the series that it is drawn in. */
  manualConversionPath: (
    entry: Pick<ManualEntryRow, 'id' | 'metric_id'>,
    seriesMetricId: string,
  ) => ConversionPath
  /** The built-in indicators that a series is tied to, by their ids and keys. */
  indicatorDomains: (metricId: string) => ReadonlySet<string>
}

type ConvertedMetric = Pick<
  MetricRow,
  'id' | 'standard_unit_raw' | 'linked_indicator_id' | 'linked_indicator_key' | 'merged_into_id'
>

const NONE: ConversionPath = []

export function parseOperation(row: OperationRow): JournalledOperation {
  return {
    id: row.id,
    type: row.type,
    sourceMetricId: row.source_metric_id,
    targetMetricId: row.target_metric_id,
    payload: parsePayload(row.payload_json),
    status: row.status,
    createdAt: row.created_at,
  }
}

/** The conversion that draws a series on the lane of its anchor. */
export function seriesLinkConversion(link: SeriesLinkRow): ConversionPath {
  const fromUnit = link.conversion_from_unit
  const toUnit = link.conversion_to_unit
  const multiplier = link.conversion_multiplier
  const offset = link.conversion_offset
  const isComplete = link.conversion_indicator_id && fromUnit && toUnit
  if (!isComplete || multiplier === null || offset === null) return NONE
  return [{ fromUnit, toUnit, multiplier, offset }]
}

/**
 * Values keep the unit that they were recorded in, while the person merges series and moves results about.
 * This goes through the journal of those changes once, so that the path of each value is then at hand.
 */
export function createConversionPaths({
  operations,
  metrics,
  conversions,
  sources,
}: {
  /** Oldest first. */
  operations: readonly JournalledOperation[]
  /** By their ids, the merged ones included. */
  metrics: ReadonlyMap<string, ConvertedMetric>
  conversions: readonly UnitConversionRule[]
  sources: readonly IndicatorSourceRow[]
}): ConversionPaths {
  const applied = operations.filter(({ status }) => status === 'applied')
  const movesOfMemberships = findMembershipMoves(applied)
  const domains = findIndicatorDomains(metrics, sources)

  const indicatorDomains = (metricId: string) => domains.get(metricId) ?? new Set<string>()

  function reviewedConversion(fromId: string, toId: string): ConversionPath {
    const from = metrics.get(fromId)
    const to = metrics.get(toId)
    if (!from || !to) return NONE
    const domainsOfTarget = indicatorDomains(toId)
    const rule = findLocalReviewedUnitConversion(
      { standardUnitRaw: from.standard_unit_raw },
      { standardUnitRaw: to.standard_unit_raw },
      conversions,
      [...indicatorDomains(fromId)].filter((domain) => domainsOfTarget.has(domain)),
    )
    return rule ? [rule] : NONE
  }

  /** What an operation recorded holds, even if that is nothing for these two series. */
  function conversionsOf(operation: JournalledOperation, fromId: string, toId: string) {
    if (operation.payload.unitConversions.length === 0) return reviewedConversion(fromId, toId)
    return findRecordedSteps(operation, fromId, toId)
  }

  const findPathOfEntry = createManualEntryPaths(
    applied,
    (id) => {
      const metric = metrics.get(id)
      return (
        metric && { standardUnitRaw: metric.standard_unit_raw, mergedIntoId: metric.merged_into_id }
      )
    },
    (fromId, toId) => reviewedConversion(fromId, toId)[0],
  )

  return {
    indicatorDomains,

    evidenceConversionPath({ membership_id, metric_id }, seriesMetricId) {
      const moves = movesOfMemberships.get(membership_id) ?? NO_MOVES
      // The target of an operation may stand for its whole trend. Where the result really went is where
      // the next move took it from.
      const moved = moves.flatMap(({ operation, fromId }, index) =>
        conversionsOf(operation, fromId, moves[index + 1]?.fromId ?? metric_id),
      )
      if (metric_id === seriesMetricId) return moved
      return [...moved, ...(findPathOfEntry(membership_id, metric_id, seriesMetricId) ?? NONE)]
    },

    manualConversionPath: (entry, seriesMetricId) =>
      findPathOfEntry(entry.id, entry.metric_id, seriesMetricId) ?? NONE,
  }
}

interface MembershipMove {
  operation: JournalledOperation
  fromId: string
}

const NO_MOVES: readonly MembershipMove[] = []

/** By membership, oldest first. */
function findMembershipMoves(operations: readonly JournalledOperation[]) {
  const moves = new Map<string, MembershipMove[]>()
  for (const operation of operations) {
    const { membershipIds, membershipBefore } = operation.payload
    const metricIdsBefore = new Map(membershipBefore.map(({ id, metricId }) => [id, metricId]))
    for (const id of membershipIds) {
      const fromId = metricIdsBefore.get(id) ?? operation.sourceMetricId
      // The undo of a grouping doesn't say where it took a result from.
      if (!fromId) continue
      const earlier = moves.get(id)
      if (earlier) earlier.push({ operation, fromId })
      else moves.set(id, [{ operation, fromId }])
    }
  }
  return moves
}

function findIndicatorDomains(
  metrics: ReadonlyMap<string, ConvertedMetric>,
  sources: readonly IndicatorSourceRow[],
) {
  const domains = new Map<string, Set<string>>()
  const add = (metricId: string, indicatorId: string | null) => {
    if (!indicatorId) return
    const known = domains.get(metricId)
    if (known) known.add(indicatorId)
    else domains.set(metricId, new Set([indicatorId]))
  }
  for (const metric of metrics.values()) {
    add(metric.id, metric.linked_indicator_id)
    add(metric.id, metric.linked_indicator_key)
  }
  for (const source of sources) {
    add(source.metric_id, source.indicator_id)
    add(source.metric_id, source.indicator_key)
  }
  return domains
}
