/** A trend that the person starred. */
export interface TrendFavorite {
  /** The trend's id in the list of all trends. */
  canonicalName: string
  favoritedAt: string
}

/** Reads a stored list: each trend once, the newest first. What is no favourite is left out. */
export function normalizeTrendFavorites(stored: unknown): TrendFavorite[] {
  if (!Array.isArray(stored)) return []
  const latest = new Map<string, TrendFavorite>()
  for (const favorite of stored.flatMap(readFavorite)) {
    const kept = latest.get(favorite.canonicalName)
    if (!kept || timeOf(favorite) > timeOf(kept)) latest.set(favorite.canonicalName, favorite)
  }
  return [...latest.values()].sort((a, b) => timeOf(b) - timeOf(a))
}

function readFavorite(stored: unknown): TrendFavorite[] {
  const { canonicalName, favoritedAt } = (stored ?? {}) as Record<string, unknown>
  if (typeof canonicalName !== 'string' || typeof favoritedAt !== 'string') return []
  const favorite = { canonicalName: canonicalName.trim(), favoritedAt: favoritedAt.trim() }
  return favorite.canonicalName && !Number.isNaN(timeOf(favorite)) ? [favorite] : []
}

function timeOf({ favoritedAt }: TrendFavorite) {
  return Date.parse(favoritedAt)
}

/** Hands the stars of trends that went into another on to that one, from when the last was given. */
export function remapTrendFavoriteEntries(
  stored: unknown,
  oldCanonicalNames: readonly string[],
  mainCanonicalName: string,
): TrendFavorite[] {
  const favorites = normalizeTrendFavorites(stored)
  const oldNames = new Set(oldCanonicalNames.map((name) => name.trim()))
  const canonicalName = mainCanonicalName.trim()
  const isOld = (favorite: TrendFavorite) => oldNames.has(favorite.canonicalName)
  if (!canonicalName || !favorites.some(isOld)) return favorites

  const isMain = (favorite: TrendFavorite) => favorite.canonicalName === canonicalName
  const [newest] = favorites.filter((favorite) => isOld(favorite) || isMain(favorite))
  const others = favorites.filter((favorite) => !isOld(favorite) && !isMain(favorite))
  return normalizeTrendFavorites([{ ...newest, canonicalName }, ...others])
}

/** Gives the star of a trend to those that part from it, too: any of them may have brought it along. */
export function shareTrendFavorite(
  stored: unknown,
  mainCanonicalName: string,
  partCanonicalNames: readonly string[],
): TrendFavorite[] {
  const favorites = normalizeTrendFavorites(stored)
  const main = favorites.find(({ canonicalName }) => canonicalName === mainCanonicalName)
  if (!main) return favorites
  const shared = partCanonicalNames.map((canonicalName) => ({ ...main, canonicalName }))
  return normalizeTrendFavorites([...favorites, ...shared])
}
