import { clearUploadTabWarmup, getUploadTabOverview } from '@/capture/upload-tab/upload-overview'
import {
  clearAllTrendsOverview,
  clearMetricsHomeOverview,
  getAllTrendsOverview,
  getMetricsHomeOverview,
} from '@/metrics/metrics-overviews'

/** What takes longest to compute, and the first to be missed. */
export async function preloadTabs() {
  await getAllTrendsOverview()
}

/** Loads what the tabs show, so that they open with it. What fails here, the tab itself reads again. */
export async function warmPrimaryTabs() {
  await Promise.allSettled([
    getUploadTabOverview(),
    getMetricsHomeOverview(),
    getAllTrendsOverview(),
  ])
}

/** For when the account changes, or its record in a way that the tabs can't see. */
export function clearPrimaryTabWarmups() {
  clearMetricsHomeOverview()
  clearAllTrendsOverview()
  clearUploadTabWarmup()
}
