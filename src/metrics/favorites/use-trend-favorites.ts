import { useFocusEffect } from 'expo-router'
import { useCallback, useMemo, useRef, useState } from 'react'
import type { TrendFavorite } from '@/user-metrics/trend-favorite-list'
import {
  getTrendFavorites,
  pruneTrendFavorites,
  toggleTrendFavorite,
} from '@/user-metrics/trend-favorites'

/** The person's starred trends, read anew whenever the screen comes into view. */
export function useTrendFavorites() {
  const [{ favorites, loaded }, setState] = useState<{
    favorites: readonly TrendFavorite[]
    loaded: boolean
  }>({ favorites: [], loaded: false })
  const reads = useRef(0)

  /** Of readings that overlap, the one begun last tells how things are. */
  const read = useCallback(async (load: () => Promise<readonly TrendFavorite[]>) => {
    const turn = (reads.current += 1)
    const list = await load()
    if (turn === reads.current) {
      // The same list again is no change for those who follow it.
      setState((held) => ({
        favorites: isSame(held.favorites, list) ? held.favorites : list,
        loaded: true,
      }))
    }
    return list
  }, [])

  const refresh = useCallback(
    // Without its stars the list shows every trend all the same.
    () => read(() => getTrendFavorites().catch(() => [])),
    [read],
  )
  const toggle = useCallback(
    async (trendName: string) => {
      const isFavorite = await toggleTrendFavorite(trendName)
      await read(getTrendFavorites)
      return isFavorite
    },
    [read],
  )
  const prune = useCallback(
    (shownNames: ReadonlySet<string>) => read(() => pruneTrendFavorites(shownNames)),
    [read],
  )
  useFocusEffect(useCallback(() => void refresh(), [refresh]))

  const favoriteSet = useMemo(
    () => new Set(favorites.map(({ canonicalName }) => canonicalName)),
    [favorites],
  )
  const isFavorite = useCallback((trendName: string) => favoriteSet.has(trendName), [favoriteSet])
  return { favorites, favoriteSet, loaded, isFavorite, toggle, prune, refresh }
}

function isSame(one: readonly TrendFavorite[], other: readonly TrendFavorite[]) {
  return JSON.stringify(one) === JSON.stringify(other)
}
