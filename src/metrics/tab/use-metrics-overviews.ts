import { useFocusEffect } from 'expo-router'
import { useCallback, useEffect, useRef, useState } from 'react'
import {
  getAllTrendsOverview,
  getMetricsHomeOverview,
  peekAllTrendsOverview,
  peekMetricsHomeOverview,
} from '@/metrics/metrics-overviews'
import { subscribeRecordSyncChanges } from '@/store/backup-signals'
import { subscribeLegacyRecovery } from '@/store/legacy-recovery-status'
import { consumeDirty, markDirty } from '@/store/view-dirty-flags'
import type { UniversalTrendSummary } from '@/trends/trends-api'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'
import { configureSoftLayoutTransition } from '@/ui/soft-layout-transition'

/**
 * What the Metrics tab shows, kept up with all that changes it; null until it was read once.
 * `onChanged` is called when the person comes back to a record that they have changed elsewhere.
 */
export function useMetricsOverviews(onChanged: () => void) {
  const reduceMotion = useReduceMotionEnabled()
  const [home, setHome] = useState(peekMetricsHomeOverview)
  const [trends, setTrends] = useState(peekAllTrendsOverview)
  const [hasFailed, setFailed] = useState(false)
  const shownTrends = useRef(trends)

  const showTrends = useCallback(
    (loaded: UniversalTrendSummary[]) => {
      const next = keepUnchanged(shownTrends.current ?? [], loaded)
      if (next === shownTrends.current) return
      shownTrends.current = next
      configureSoftLayoutTransition(reduceMotion)
      setTrends(next)
    },
    [reduceMotion],
  )
  const loadHome = useLatestLoad(getMetricsHomeOverview, setHome)
  const loadTrends = useLatestLoad(getAllTrendsOverview, showTrends)

  const load = useCallback(
    (options?: { force: boolean }) => {
      // What is shown stays as it is, and the next look at the tab tries again.
      Promise.all([loadHome(options), loadTrends(options)]).then(
        () => setFailed(false),
        () => setFailed(true),
      )
    },
    [loadHome, loadTrends],
  )

  useEffect(() => subscribeRecordSyncChanges(() => load({ force: true })), [load])

  useFocusEffect(
    useCallback(() => {
      const hasChanged = consumeDirty('metrics')
      if (hasChanged) onChanged()
      load({ force: hasChanged })
      return subscribeLegacyRecovery(() => load())
    }, [load, onChanged]),
  )

  return {
    home,
    trends,
    hasFailed,
    reload: useCallback(() => load({ force: true }), [load]),
    reloadTrends: useCallback(() => loadTrends({ force: true }), [loadTrends]),
  }
}

/** Loads may overlap; only the one begun last may show what it brings. */
function useLatestLoad<Value>(
  read: (options?: { force: boolean }) => Promise<Value>,
  show: (value: Value) => void,
) {
  const begun = useRef(0)
  return useCallback(
    async (options?: { force: boolean }) => {
      begun.current += 1
      const own = begun.current
      try {
        const value = await read(options)
        if (own === begun.current) show(value)
      } catch (error) {
        markDirty('metrics')
        throw error
      }
    },
    [read, show],
  )
}

/** Gives each unchanged trend the object that it had, and a wholly unchanged list too: rows are drawn by them. */
export function keepUnchanged<Item>(held: readonly Item[], loaded: Item[]) {
  const heldByContent = new Map(held.map((item) => [JSON.stringify(item), item]))
  const kept = loaded.map((item) => heldByContent.get(JSON.stringify(item)) ?? item)
  const isSame = kept.length === held.length && kept.every((item, index) => item === held[index])
  return isSame ? (held as Item[]) : kept
}
