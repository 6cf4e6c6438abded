import { clock } from '@/platform/clock'

const RANGES = {
  '1m': { label: '近 1 个月', months: 1 },
  '3m': { label: '近 3 个月', months: 3 },
  '6m': { label: '近 6 个月', months: 6 },
  '1y': { label: '近 1 年', months: 12 },
  all: { label: '全部', months: null },
} as const

export type ExportRange = keyof typeof RANGES

export const DATA_RANGES = ['3m', '6m', '1y', 'all'] as const
export const AI_RANGES = ['1m', '3m', '6m'] as const

export type AiRange = (typeof AI_RANGES)[number]

export const rangeLabel = (range: ExportRange) => RANGES[range].label

/** The first day of the range by the clock of Greenwich; none where it has no beginning. */
export function sinceDateStr(range: AiRange, now?: number): string
export function sinceDateStr(range: ExportRange, now?: number): string | undefined
export function sinceDateStr(range: ExportRange, now = clock.now()) {
  const { months } = RANGES[range]
  if (months === null) return undefined
  const start = new Date(now)
  start.setMonth(start.getMonth() - months)
  return start.toISOString().slice(0, 10)
}
