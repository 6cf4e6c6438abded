import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import type { UserMetricPlan } from '@/user-metrics/change-set'
import { operationPayload } from '@/user-metrics/operation-payload'
import type {
  UserMetric,
  UserMetricGroup,
  UserMetricMembership,
  UserMetricOperation,
  UserMetricRepositorySnapshot,
  UserMetricRule,
} from '@/user-metrics/records'
import { AS_PRINTED } from '@/user-metrics/report-line-values'
import { snapshotAfter } from '@/user-metrics/repository-snapshot'

export interface SeriesSketch {
  id: string
  name?: string
  /** How many results it has from reports, and what these print beside the values. */
  results?: number
  printedName?: string
  specimen?: string
  resultKind?: UserMetricMembership['sourceKind']
  /** The trend that it stands in, when that isn't its own. */
  groupId?: string
  /** The series on whose lane it is drawn, when that isn't its own. */
  anchorId?: string
  metric?: Partial<UserMetric>
  group?: Partial<UserMetricGroup>
  rules?: readonly Partial<UserMetricRule>[]
}

const MADE_AT = '2026-01-05T08:00:00.000Z'
const stamps = { revision: 1, createdAt: MADE_AT, updatedAt: MADE_AT }

/** What is loaded of a record that holds these series, each of a concept with the same id. */
export function snapshotOf(
  series: readonly SeriesSketch[],
  operations: readonly UserMetricOperation[] = [],
): UserMetricRepositorySnapshot {
  const results = series.flatMap(({ id, name = id, results: count = 0, ...sketch }) =>
    Array.from({ length: count }, (_, n) => ({
      membershipId: `${id}-result-${n}`,
      metricId: id,
      printedName: sketch.printedName ?? name,
      specimen: sketch.specimen ?? null,
      sourceKind: sketch.resultKind ?? 'core_observation',
    })),
  )
  return {
    catalogRevision: 0,
    concepts: series.map(({ id, name = id }) => ({
      id,
      displayName: name,
      normalizedName: normalizeUserMetricText(name),
      ...stamps,
    })),
    groups: series.map(({ id, name = id, group }) => ({
      id,
      primaryConceptId: id,
      displayName: name,
      normalizedName: normalizeUserMetricText(name),
      knowledgeProjectKey: null,
      ...stamps,
      ...group,
    })),
    groupMembers: series.map(({ id, groupId = id }) => ({
      id: `member-${id}`,
      groupId,
      conceptId: id,
      joinedAt: MADE_AT,
      ...stamps,
    })),
    groupSeriesLinks: series.map(({ id, metric, groupId = metric?.conceptId ?? id, anchorId }) => ({
      id: `series-link-${id}`,
      groupId,
      metricId: id,
      anchorMetricId: anchorId ?? id,
      conversionIndicatorId: null,
      conversionFromUnit: null,
      conversionToUnit: null,
      conversionMultiplier: null,
      conversionOffset: null,
      ...stamps,
    })),
    metrics: series.map(({ id, name = id, metric }) => ({
      id,
      conceptId: id,
      displayName: name,
      normalizedName: normalizeUserMetricText(name),
      valueKind: 'numeric',
      originKind: 'lab',
      standardUnitRaw: 'g/L',
      referenceLow: null,
      referenceHigh: null,
      specimenFamily: null,
      statusScale: null,
      methodKeys: [],
      linkedIndicatorId: null,
      linkedIndicatorKey: null,
      state: 'active',
      mergedIntoId: null,
      ...stamps,
      ...metric,
    })),
    sources: [],
    memberships: results.map(({ membershipId, metricId, sourceKind }) => ({
      id: membershipId,
      metricId,
      sourceKind,
      sourceObservationId: membershipId,
      sourceReportId: null,
      sourceReportItemId: null,
      originMetricId: metricId,
      assignedBy: 'new_metric',
      ruleId: null,
      operationId: null,
      needsReview: false,
      ...stamps,
    })),
    manualEntries: [],
    rules: series.flatMap(({ id, rules = [] }) =>
      rules.map((rule, n) => ({
        id: `${id}-rule-${n}`,
        metricId: id,
        matchKey: `${id}-rule-${n}`,
        normalizedAlias: '',
        specimenFamily: null,
        valueKind: 'numeric',
        unitKey: null,
        methodKey: null,
        hospitalName: null,
        reportType: null,
        sectionNameRaw: null,
        source: 'user_confirmed',
        reason: AS_PRINTED,
        disabledAt: null,
        ...stamps,
        ...rule,
      })),
    ),
    operations,
    conversions: [],
    sourceIndicatorDomains: [],
    printedNames: results.map(({ membershipId, printedName, specimen }) => ({
      membershipId,
      rawName: printedName,
      specimenFamily: specimen,
      hasResult: 1,
    })),
    evidenceContexts: results.map(({ membershipId, printedName }) => ({
      membershipId,
      rawName: printedName,
      stableContextKey: null,
      normalizedAlias: normalizeUserMetricText(printedName),
      specimenFamily: null,
      valueKind: null,
      unitKey: null,
      methodKey: null,
      hospitalName: null,
      reportType: null,
      sectionNameRaw: null,
    })),
  }
}

export function operationOn(
  metricId: string,
  known: Partial<UserMetricOperation> = {},
): UserMetricOperation {
  return {
    id: `operation-${metricId}`,
    type: 'split',
    sourceMetricId: metricId,
    targetMetricId: null,
    payload: operationPayload({}),
    status: 'applied',
    createdAt: MADE_AT,
    undoneAt: null,
    ...known,
  }
}

let changeCount = 0

/** Makes a change, each a minute after the one before. */
export function change<Result>(
  snapshot: UserMetricRepositorySnapshot,
  plan: UserMetricPlan<Result>,
) {
  changeCount += 1
  const now = new Date(Date.parse(MADE_AT) + changeCount * 60_000).toISOString()
  let idCount = 0
  const newId = () => `${changeCount}-${(idCount += 1)}`
  const { result, changes } = plan(snapshot, now, newId)
  return { result, snapshot: snapshotAfter(snapshot, changes) }
}

/** Picks that look random, and are the same in each run. */
export function createPicker(seed: number) {
  let state = seed
  return <Item>(items: readonly Item[]) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) >>> 0
    return items[(state >>> 8) % items.length]!
  }
}

/** What the person has, without revisions, times of changes and the journal. */
export function visible(snapshot: UserMetricRepositorySnapshot) {
  const { operations: _, catalogRevision: __, ...tables } = snapshot
  const withoutStamps = (row: object) => ({ ...row, revision: 0, updatedAt: '' })
  return Object.fromEntries(
    Object.entries(tables).map(([table, rows]) => [table, rows.map(withoutStamps)]),
  )
}
