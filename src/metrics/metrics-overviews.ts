import { metricsApi } from '@/metrics/metrics-store'
import { getCurrentUserId } from '@/store/local-db'
import { createWarmupCache } from '@/store/warmup-cache'
import { trendsApi } from '@/trends/trends-api'

const metricsHome = createWarmupCache({ getScopeKey: getCurrentUserId, load: readMetricsHome })
const allTrends = createWarmupCache({ getScopeKey: getCurrentUserId, load: readAllTrends })

/** Where the person stood in the list of all trends. */
let scrolled: { userId: string | null; offset: number } = { userId: null, offset: 0 }

async function readMetricsHome() {
  const { data: clinicalData } = await metricsApi.getCategories()
  // They stand on the same rows, which need not be read twice.
  const { data: labData } = await metricsApi.getLabOverview()
  return { clinicalData, labData }
}

async function readAllTrends() {
  return (await trendsApi.listUniversal()).data
}

export function getMetricsHomeOverview(options?: { force?: boolean }) {
  return metricsHome.get(undefined, options)
}

/** What can be shown at once. */
export const peekMetricsHomeOverview = () => metricsHome.peek()

export const clearMetricsHomeOverview = () => metricsHome.clear()

export function getAllTrendsOverview(options?: { force?: boolean }) {
  return allTrends.get(undefined, options)
}

/** What can be shown at once. */
export const peekAllTrendsOverview = () => allTrends.peek()

export function clearAllTrendsOverview() {
  allTrends.clear()
  scrolled = { userId: null, offset: 0 }
}

export function rememberAllTrendsScrollOffset(offset: number) {
  scrolled = { userId: getCurrentUserId(), offset: Math.max(0, offset) }
}

export function peekAllTrendsScrollOffset() {
  return scrolled.userId === getCurrentUserId() ? scrolled.offset : 0
}
