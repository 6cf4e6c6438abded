import type { SignalLevel } from '@/body-signals/preset-signals'
import { getContainerLayout } from '@/ui/adaptive-layout'

const MOST_COLUMNS = 4
const LONG_LABEL = 4

/** Cuts chips into rows of equal cells. `width` is null until the grid was measured. */
export function cutIntoRows<Chip>(
  chips: readonly Chip[],
  wantedColumns: number,
  width: number | null,
  fontScale: number,
): Chip[][] {
  const fitting = width === null ? MOST_COLUMNS : getContainerLayout(width, fontScale).choiceColumns
  const columns = Math.min(Math.max(1, wantedColumns), fitting)
  // Five options are still easier to compare in one row than with one left over.
  if (columns === MOST_COLUMNS) return [[...chips]]
  const rows: Chip[][] = []
  for (let start = 0; start < chips.length; start += columns)
    rows.push(chips.slice(start, start + columns))
  return rows
}

/** How many chips of a signal stand beside each other: four with long words don't fit on a phone. */
export function bodySignalChipColumns(options: readonly SignalLevel[], isWide: boolean) {
  const hasLongLabel = options.some(({ label }) => [...label.trim()].length >= LONG_LABEL)
  return !isWide && options.length >= 4 && hasLongLabel ? 2 : options.length
}
