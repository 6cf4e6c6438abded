import { clearUploadTabWarmup, getUploadTabOverview } from '@/capture/upload-tab/upload-overview'
import { clearTodayTabOverview, getTodayTabOverview } from '@/check-in/today/today-overview'
import {
  clearAllTrendsOverview,
  clearMetricsHomeOverview,
  getAllTrendsOverview,
  getMetricsHomeOverview,
} from '@/metrics/metrics-overviews'
import { clearMeTabOverview, getMeTabOverview } from '@/shell/me-overview'
import { getCurrentUserId } from '@/store/local-db'
import { measureLocalStartup } from '@/store/startup-timings'
import { clearTimelineTabOverview, getTimelineTabOverview } from '@/timeline/tab/timeline-overview'

/** The first tab, and what takes longest to compute. */
export async function preloadTabs() {
  await Promise.allSettled([getTodayTabOverview(), getAllTrendsOverview()])
}

/** Loads what the tabs show, so that they open with it. What fails here, the tab itself reads again. */
export async function warmPrimaryTabs() {
  const userId = getCurrentUserId()
  await measureLocalStartup('today', getTodayTabOverview).catch(() => {})
  if (getCurrentUserId() !== userId) return
  await Promise.allSettled([
    getTimelineTabOverview(),
    getMeTabOverview(),
    getUploadTabOverview(),
    getMetricsHomeOverview(),
    getAllTrendsOverview(),
  ])
}

/** For when the account changes, or its record in a way that the tabs can't see. */
export function clearPrimaryTabWarmups() {
  clearTodayTabOverview()
  clearTimelineTabOverview()
  clearMeTabOverview()
  clearMetricsHomeOverview()
  clearAllTrendsOverview()
  clearUploadTabWarmup()
}
