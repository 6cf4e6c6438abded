import type { UnitConversionRule } from '@/indicators/built-in-unit-conversions'
import type { ValueKind } from '@/indicators/value-kinds'

interface Revised {
  /** One more with every rewrite, so that an undo sees what changed since. */
  revision: number
  createdAt: string
  updatedAt: string
}

/** What is measured, under the name that the person gave it. */
export interface UserMetricConcept extends Revised {
  id: string
  displayName: string
  normalizedName: string
}

/** What the person sees as one trend. */
export interface UserMetricGroup extends Revised {
  id: string
  /** The concept that the trend was made for, and that stays with it. */
  primaryConceptId: string
  displayName: string
  normalizedName: string
  /** The built-in indicators' trend that it stands for. */
  knowledgeProjectKey: string | null
}

export interface UserMetricGroupMember extends Revised {
  id: string
  groupId: string
  conceptId: string
  joinedAt: string
}

/** One series of values of one kind, unit and origin. */
export interface UserMetric extends Revised {
  id: string
  conceptId: string
  displayName: string
  normalizedName: string
  valueKind: ValueKind
  originKind: 'lab' | 'manual'
  standardUnitRaw: string | null
  referenceLow: number | null
  referenceHigh: number | null
  specimenFamily: string | null
  statusScale: string | null
  methodKeys: readonly string[]
  linkedIndicatorId: string | null
  linkedIndicatorKey: string | null
  /** The values of a merged series are drawn in `mergedIntoId`; an archived one was deleted. */
  state: 'active' | 'merged' | 'archived'
  mergedIntoId: string | null
}

/** Draws a series on the lane of its anchor, which may be itself. */
export interface UserMetricGroupSeriesLink extends Revised {
  id: string
  groupId: string
  metricId: string
  anchorMetricId: string
  conversionIndicatorId: string | null
  conversionFromUnit: string | null
  conversionToUnit: string | null
  conversionMultiplier: number | null
  conversionOffset: number | null
}

/** Something that feeds a series: a built-in indicator, or a concept of the person's own. */
export interface UserMetricSource {
  id: string
  metricId: string
  sourceKind: 'core_indicator' | 'user_lab_concept'
  sourceId: string
  contextKey: string
  createdAt: string
  updatedAt: string
}

/** Puts one stored result into one series. */
export interface UserMetricMembership {
  id: string
  metricId: string
  sourceKind: 'core_observation' | 'user_concept_observation'
  sourceObservationId: string
  sourceReportId: string | null
  sourceReportItemId: string | null
  /** The series that the result was first given. */
  originMetricId: string
  assignedBy: string
  ruleId: string | null
  operationId: string | null
  needsReview: boolean
  createdAt: string
  updatedAt: string
}

/** A value that the person typed in. */
export interface ManualMetricEntry {
  id: string
  metricId: string
  inputKind: 'numeric' | 'text'
  observedAt: string
  resultRaw: string
  normalizedValue: number | null
  normalizedUnit: string | null
  referenceLow: number | null
  referenceHigh: number | null
  sourceKind: 'manual_self' | 'manual_hospital'
  hospitalName: string | null
  doctorName: string | null
  departmentName: string | null
  note: string | null
  createdAt: string
  updatedAt: string
}

export type ManualMetricEntryRef = Pick<ManualMetricEntry, 'id' | 'metricId' | 'updatedAt'>

/** Remembers to which series results with one signature belong. */
export interface UserMetricRule {
  id: string
  metricId: string
  matchKey: string
  normalizedAlias: string
  specimenFamily: string | null
  valueKind: string
  unitKey: string | null
  methodKey: string | null
  hospitalName: string | null
  reportType: string | null
  sectionNameRaw: string | null
  source: string
  reason: string | null
  disabledAt: string | null
  createdAt: string
  updatedAt: string
}

/** The built-in indicator that a source stands for. */
export interface SourceIndicatorDomain {
  sourceKind: UserMetricSource['sourceKind']
  sourceId: string
  indicatorId: string
}

/** Under which name, unit and method, and where, the result behind a membership was printed. */
export interface UserMetricEvidenceContext {
  membershipId: string
  rawName: string
  /** The signature by which further results like it are known; null when something of it is missing. */
  stableContextKey: string | null
  normalizedAlias: string
  specimenFamily: string | null
  valueKind: string | null
  unitKey: string | null
  methodKey: string | null
  hospitalName: string | null
  reportType: string | null
  sectionNameRaw: string | null
}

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

/** A series as it was before a merge, for the undo. */
export type UserMetricBefore = Pick<
  UserMetric,
  | 'displayName'
  | 'normalizedName'
  | 'originKind'
  | 'referenceLow'
  | 'referenceHigh'
  | 'specimenFamily'
  | 'methodKeys'
  | 'linkedIndicatorId'
  | 'state'
  | 'mergedIntoId'
  | 'revision'
>

export type UserMetricMembershipBefore = Pick<
  UserMetricMembership,
  'id' | 'metricId' | 'assignedBy' | 'ruleId' | 'operationId' | 'needsReview'
>

export interface MetricLinkBefore {
  id: string
  metricId: string
}

export interface ManualEntryMove {
  id: string
  /** Where the value was stored, and where it was drawn. */
  metricId: string
  activeMetricId: string
  conversionPath: readonly UnitConversionStep[]
}

/** What a change of the trends needs for its undo, and to read moved values in their new unit. */
export interface UserMetricOperationPayload {
  sourceConceptId: string | null
  targetConceptId: string | null
  membershipIds: readonly string[]
  manualEntryIds: readonly string[]
  ruleIds: readonly string[]
  sourceIds: readonly string[]
  sourceBefore: UserMetricBefore | null
  targetBefore: UserMetricBefore | null
  unitConversions: readonly UnitConversionStep[]
  conceptBefore: readonly UserMetricConcept[]
  metricBefore: readonly UserMetric[]
  groupBefore: readonly UserMetricGroup[]
  groupMemberBefore: readonly UserMetricGroupMember[]
  groupSeriesLinkBefore: readonly UserMetricGroupSeriesLink[]
  sourceMetricLinksBefore: readonly MetricLinkBefore[]
  ruleMetricLinksBefore: readonly MetricLinkBefore[]
  mergePairs: readonly MetricMergePair[]
  movedMetricIds: readonly string[]
  manualEntryMoves: readonly ManualEntryMove[]
  membershipBefore: readonly UserMetricMembershipBefore[]
  /** The person put the moved results apart on purpose: nothing may join them again by itself. */
  preserveSeparateProject?: boolean
}

export type UserMetricOperationType =
  | 'rename'
  | 'group'
  | 'ungroup'
  | 'remove_member'
  | 'dissolve_group'
  | 'merge'
  | 'unmerge'
  | 'split'
  | 'reassign'
  | 'remove_rule'

/** One change of the trends, as the journal keeps it. */
export interface UserMetricOperation {
  id: string
  type: UserMetricOperationType
  sourceMetricId: string | null
  targetMetricId: string | null
  payload: UserMetricOperationPayload
  status: 'applied' | 'undone'
  createdAt: string
  undoneAt: string | null
}

/** Everything that the account's trends are made of, at one moment. Nothing changes it once it is loaded. */
export interface UserMetricRepositorySnapshot {
  readonly catalogRevision: number
  readonly concepts: readonly UserMetricConcept[]
  readonly groups: readonly UserMetricGroup[]
  readonly groupMembers: readonly UserMetricGroupMember[]
  readonly groupSeriesLinks: readonly UserMetricGroupSeriesLink[]
  readonly metrics: readonly UserMetric[]
  readonly sources: readonly UserMetricSource[]
  readonly memberships: readonly UserMetricMembership[]
  readonly manualEntries: readonly ManualMetricEntryRef[]
  readonly rules: readonly UserMetricRule[]
  readonly operations: readonly UserMetricOperation[]
  readonly conversions: readonly UnitConversionRule[]
  readonly sourceIndicatorDomains: readonly SourceIndicatorDomain[]
  /** Only where the snapshot was read for it. Whoever needs only names takes `printedNames`. */
  readonly evidenceContexts: readonly UserMetricEvidenceContext[]
  readonly printedNames: readonly (Pick<
    UserMetricEvidenceContext,
    'membershipId' | 'rawName' | 'specimenFamily'
  > & { hasResult: number | null })[]
}

/** What trends are made of, without the results in them. */
export interface TrendStructure extends Pick<
  UserMetricRepositorySnapshot,
  'concepts' | 'groups' | 'groupMembers' | 'metrics' | 'operations' | 'sourceIndicatorDomains'
> {
  readonly sources: readonly Pick<UserMetricSource, 'metricId' | 'sourceKind' | 'sourceId'>[]
}
