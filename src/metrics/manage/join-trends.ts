import { type AccountSession, assertAccountSession } from '@/store/account-session'
import { markDirty } from '@/store/view-dirty-flags'
import type { UserMetricGroupingRequest } from '@/user-metrics/changes/trend-grouping'
import { groupUserMetricConcepts } from '@/user-metrics/repository'
import { getTrendFavorites, replaceTrendFavorites } from '@/user-metrics/trend-favorites'

/** Makes one trend of two. A star of either is the joined trend's. */
export async function joinTrends(
  session: AccountSession,
  request: Omit<UserMetricGroupingRequest, 'favoriteSnapshot'>,
) {
  assertAccountSession(session)
  const userId = session.userId!
  const favoriteSnapshot = await getTrendFavorites(userId)
  assertAccountSession(session)
  await groupUserMetricConcepts({ ...request, favoriteSnapshot })
  assertAccountSession(session)
  markDirty('metrics')
  try {
    await replaceTrendFavorites(await getTrendFavorites(userId), userId, true)
  } catch {
    // The record has the stars, and what lies beside it follows with the next one given.
  }
}
