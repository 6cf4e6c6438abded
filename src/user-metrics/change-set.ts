import type {
  ManualMetricEntry,
  ManualMetricEntryRef,
  UserMetric,
  UserMetricConcept,
  UserMetricGroup,
  UserMetricGroupMember,
  UserMetricGroupSeriesLink,
  UserMetricMembership,
  UserMetricOperation,
  UserMetricRepositorySnapshot,
  UserMetricRule,
  UserMetricSource,
} from '@/user-metrics/records'
import type { TrendFavorite } from '@/user-metrics/trend-favorite-list'

/** The rows that one change of the trends writes, each of them whole. */
export interface UserMetricChangeSet {
  concepts?: readonly UserMetricConcept[]
  groups?: readonly UserMetricGroup[]
  groupMembers?: readonly UserMetricGroupMember[]
  metrics?: readonly UserMetric[]
  groupSeriesLinks?: readonly UserMetricGroupSeriesLink[]
  sources?: readonly UserMetricSource[]
  memberships?: readonly UserMetricMembership[]
  manualEntryCreates?: readonly ManualMetricEntry[]
  /** Typed-in values that go to another series. */
  manualEntries?: readonly ManualMetricEntryRef[]
  manualEntryDeletes?: readonly string[]
  rules?: readonly UserMetricRule[]
  operations?: readonly UserMetricOperation[]
  favoriteRemap?: UserMetricFavoriteRemap
  /** Trends that part from a starred one keep its star. */
  favoriteShare?: { mainCanonicalName: string; partCanonicalNames: readonly string[] }
}

/** Hands the favourites of trends that disappear on to the trend that takes their place. */
export interface UserMetricFavoriteRemap {
  oldCanonicalNames: readonly string[]
  mainCanonicalName: string
  /** Used where the database holds no favourites yet. */
  legacyFavorites: readonly TrendFavorite[]
}

/**
 * Works out one change of the trends. It knows nothing but the snapshot, the time of the change and where
 * new ids come from, touches nothing, and refuses by throwing an error code.
 */
export type UserMetricPlan<Result> = (
  snapshot: UserMetricRepositorySnapshot,
  now: string,
  newId: () => string,
) => { result: Result; changes: UserMetricChangeSet }

/** The row with what is new in it, as it is written whole. */
export function revise<Row extends { revision: number; updatedAt: string }>(
  row: Row,
  changes: Partial<Row>,
  now: string,
): Row {
  return { ...row, ...changes, revision: row.revision + 1, updatedAt: now }
}
