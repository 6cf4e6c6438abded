/** The same numbers for the same seed. */
export function createChance(seed: number) {
  let state = seed
  const next = () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
  return {
    happens: (probability: number) => next() < probability,
    pick: <Value>(values: readonly Value[]) => values[Math.floor(next() * values.length)]!,
  }
}

export type Chance = ReturnType<typeof createChance>
