interface YearLabel {
  year: number
  left: number
}

/**
 * The years that have room under a chart: all, or every second, third … counted from the last. The first one stands
 * where the chart begins, in the middle of its year, and so it gives way to the next.
 */
export function pickYears(labels: readonly YearLabel[], width: number): ReadonlySet<number> {
  const [first] = labels
  const last = labels.at(-1)
  const hasRoom = ({ left }: YearLabel, position: number, all: readonly YearLabel[]) =>
    position === 0 || left - all[position - 1]!.left >= width
  for (let step = 1; ; step++) {
    const picked = labels.filter(({ year }) => (last!.year - year) % step === 0)
    const later = picked.filter((label) => label !== first)
    if (later.every(hasRoom))
      return new Set((picked.every(hasRoom) ? picked : later).map(({ year }) => year))
  }
}
