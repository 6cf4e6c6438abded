import type { Sql } from '@/platform/database.types'
import { keyValue } from '@/platform/key-value'
import { nowISO } from '@/store/ids-and-times'
import { getCurrentUserId, getDb } from '@/store/local-db'
import { parseStoredJson } from '@/store/stored-json'
import {
  changeSyncPreference,
  readPreference,
  readSyncPreference,
  writePreference,
  writeSyncPreference,
} from '@/store/sync-preferences'
import { normalizeTrendFavorites, type TrendFavorite } from '@/user-metrics/trend-favorite-list'

// The stars lie in the record, which sync carries to the person's other phones, and once more beside it.

export function trendFavoritesStorageKey(userId: string) {
  return `trend_favorites_v1:${userId}`
}

function resolveUserId(userId?: string) {
  const id = userId?.trim() || getCurrentUserId()
  if (!id) throw new Error('TREND_FAVORITES_USER_REQUIRED')
  return id
}

export async function getTrendFavorites(userId?: string): Promise<TrendFavorite[]> {
  const id = resolveUserId(userId)
  const json =
    (await readSyncPreference(id, 'trend_favorites')) ??
    (await keyValue.get(trendFavoritesStorageKey(id)))
  return normalizeTrendFavorites(parseStoredJson(json))
}

/** Gives a trend its star, or takes it away. Tells whether it has one now. */
export async function toggleTrendFavorite(trendName: string, userId?: string): Promise<boolean> {
  const canonicalName = trendName.trim()
  if (!canonicalName) throw new Error('TREND_FAVORITE_NAME_REQUIRED')
  const favorites = await changeFavorites(userId, async (stored) => {
    const others = stored.filter((favorite) => favorite.canonicalName !== canonicalName)
    return others.length < stored.length
      ? others
      : [{ canonicalName, favoritedAt: nowISO() }, ...others]
  })
  return favorites.some((favorite) => favorite.canonicalName === canonicalName)
}

/**
 * Removes the stars of trends that ended on this phone, and gives those that are left. A trend that is neither
 * shown nor ended may not have come from the other phone yet, so its star stays.
 */
export function pruneTrendFavorites(shownNames: ReadonlySet<string>): Promise<TrendFavorite[]> {
  return changeFavorites(undefined, async (stored) => {
    const unseen = stored.map(({ canonicalName }) => canonicalName)
    const ended = await findEndedTrends(unseen.filter((name) => !shownNames.has(name)))
    return stored.filter(({ canonicalName }) => !ended.has(canonicalName))
  })
}

/** Those of the names whose series were all archived, or merged into others. */
async function findEndedTrends(canonicalNames: readonly string[]): Promise<ReadonlySet<string>> {
  if (canonicalNames.length === 0) return new Set()
  const db = await getDb()
  const ended = await db.all<{ name: string }>(
    `SELECT trend.value AS name
      FROM json_each(?) AS trend
      JOIN user_metrics AS metric
        ON 'group:' || metric.concept_id = trend.value
        OR metric.concept_id IN (
          SELECT concept_id FROM user_metric_group_members WHERE 'group:' || group_id = trend.value
        )
      GROUP BY trend.value
      HAVING SUM(metric.state = 'active') = 0`,
    [JSON.stringify(canonicalNames)],
  )
  return new Set(ended.map(({ name }) => name))
}

/** Puts a list that comes from elsewhere in place of the present one. */
export async function replaceTrendFavorites(
  favorites: unknown,
  userId?: string,
  /** The record holds the list already. */
  isStored = false,
) {
  const id = resolveUserId(userId)
  const json = JSON.stringify(normalizeTrendFavorites(favorites))
  if (!isStored) await writeSyncPreference(id, 'trend_favorites', json)
  await keyValue.set(trendFavoritesStorageKey(id), json)
}

async function changeFavorites(
  userId: string | undefined,
  change: (stored: readonly TrendFavorite[]) => Promise<TrendFavorite[]>,
) {
  const id = resolveUserId(userId)
  let after: TrendFavorite[] = []
  await changeSyncPreference(id, 'trend_favorites', trendFavoritesStorageKey(id), async (json) => {
    const before = normalizeTrendFavorites(parseStoredJson(json))
    after = normalizeTrendFavorites(await change(before))
    const changed = JSON.stringify(after)
    return changed === JSON.stringify(before) ? null : changed
  })
  return after
}

/** For a transaction that changes the trends themselves. */
export async function changeStoredFavorites(
  tx: Sql,
  change: (stored: readonly TrendFavorite[]) => TrendFavorite[],
  /** Taken where the record holds no list yet. */
  legacyFavorites: readonly TrendFavorite[] = [],
) {
  const stored = await readPreference(tx, 'trend_favorites')
  const favorites = normalizeTrendFavorites(parseStoredJson(stored) ?? legacyFavorites)
  const json = JSON.stringify(change(favorites))
  const isNew = stored === null && favorites.length > 0
  if (isNew || json !== JSON.stringify(favorites)) {
    await writePreference(tx, 'trend_favorites', json)
  }
}
