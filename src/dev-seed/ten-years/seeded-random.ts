export type Random = ReturnType<typeof seededRandom>

/** Chance that falls out alike for the same seed, so that a fault seen in the life can be seen again. */
export function seededRandom(seed: string) {
  let state = 0
  for (const letter of seed) state = Math.imul(state ^ letter.charCodeAt(0), 0x01000193)

  /** From 0 up to 1. */
  function fraction() {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }

  return {
    fraction,
    chance: (probability: number) => fraction() < probability,
    /** Around 0, mostly within one spread, never beyond three. */
    around: (spread: number) =>
      (fraction() + fraction() + fraction() + fraction() - 2) * 1.5 * spread,
    pick: <Item>(items: readonly Item[]) => items[Math.floor(fraction() * items.length)]!,
  }
}

export function shuffle<Item>(items: readonly Item[], random: Random): Item[] {
  return items
    .map((item) => ({ item, place: random.fraction() }))
    .sort((one, other) => one.place - other.place)
    .map(({ item }) => item)
}
