import { clock } from '@/platform/clock'

/** How far back a screen looks. */
export const PERIOD_OPTIONS = [
  { key: '6m', label: '近6个月', months: 6 },
  { key: '1y', label: '近1年', months: 12 },
  { key: '3y', label: '3年', months: 36 },
  { key: 'all', label: '全部', months: null },
] as const

export type PeriodKey = (typeof PERIOD_OPTIONS)[number]['key']

export function monthsOfPeriod(key: PeriodKey): number | null {
  return PERIOD_OPTIONS.find((option) => option.key === key)!.months
}

/** What was observed within so many calendar months; all of it without a number. */
export function filterByPeriod<Observed extends { observedAt: string | null }>(
  observations: readonly Observed[],
  months: number | null | undefined,
  now = new Date(clock.now()),
): readonly Observed[] {
  if (!months) return observations
  const start = new Date(now)
  start.setMonth(start.getMonth() - months)
  return observations.filter(
    ({ observedAt }) => observedAt !== null && Date.parse(observedAt) >= start.getTime(),
  )
}
