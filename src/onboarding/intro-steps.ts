import { clampNumber, defaultTimesForDoseCount } from '@/medications/doses'
import type { TextKey } from '@/ui/locale'

export interface IntroSlide {
  art: 'metrics' | 'report' | 'today'
  title: TextKey
  body: TextKey
}

export const INTRO_SLIDES: readonly IntroSlide[] = [
  {
    art: 'metrics',
    title: 'onboarding.slideMetricsTitle',
    body: 'onboarding.slideMetricsBody',
  },
  { art: 'report', title: 'onboarding.slideReportTitle', body: 'onboarding.slideReportBody' },
  { art: 'today', title: 'onboarding.slideTodayTitle', body: 'onboarding.slideTodayBody' },
]

/** The slides, and the first medicine after them. */
export const ONBOARDING_STEP_COUNT = INTRO_SLIDES.length + 1

const leastSwipe = 45

/** Whether a drag means the next or the last slide, rather than a scroll or a trembling finger. */
export function isIntroSwipe(dx: number, dy: number) {
  return Math.abs(dx) >= leastSwipe && Math.abs(dx) > Math.abs(dy)
}

export function resolveIntroSwipe(position: number, dx: number, dy: number, count: number) {
  if (!isIntroSwipe(dx, dy)) return position
  return clampNumber(position + (dx < 0 ? 1 : -1), 0, count - 1)
}

export function introTimesForDoseCount(count: number) {
  return defaultTimesForDoseCount(Number.isNaN(count) ? 2 : clampNumber(Math.round(count), 1, 4))
}
