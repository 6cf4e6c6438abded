import type { UniversalTrendSummary } from '@/trends/trends-api'
import type { TextKey } from '@/ui/locale'
import type { TrendFavorite } from '@/user-metrics/trend-favorite-list'
import { normalizeTrendSearchText } from '@/user-metrics/trend-search'

type Section = 'favorites' | 'custom' | 'lab'

export interface SectionEntry {
  kind: 'section'
  key: string
  section: Section
  /** Wants the count, too. */
  label: TextKey
  count: number
  favorite: boolean
}

/** The rows of a section form one card. */
export type CardPosition = 'single' | 'first' | 'middle' | 'last'

export interface MetricEntry {
  kind: 'metric'
  key: string
  section: Section
  item: UniversalTrendSummary
  cardPosition: CardPosition
  /** Counted from 0 through the whole list. */
  selectionIndex: number
  showCustomTag: boolean
  favorite: boolean
}

export type AllTrendsListEntry = SectionEntry | MetricEntry

type Items = readonly UniversalTrendSummary[]

/** Folds the names once, so that each search only compares. */
export function createTrendSearch(items: Items): (query: string) => Items {
  const names = items.map(({ displayName }) => normalizeTrendSearchText(displayName))
  return (query) => {
    const wanted = normalizeTrendSearchText(query)
    return wanted ? items.filter((_, index) => names[index]!.includes(wanted)) : items
  }
}

/** Puts the starred trends first, the newest star on top. All others keep their order. */
export function arrangeTrends(
  items: Items,
  favorites: readonly TrendFavorite[],
): AllTrendsListEntry[] {
  const byName = new Map(items.map((item) => [item.canonicalName, item]))
  const favoriteItems = favorites.flatMap(({ canonicalName }) => byName.get(canonicalName) ?? [])
  const starred = new Set(favoriteItems)
  const others = items.filter((item) => !starred.has(item))
  return buildAllTrendsListEntries({
    favoriteItems,
    customItems: others.filter(({ isCustom }) => isCustom),
    labItems: others.filter(({ isCustom }) => !isCustom),
  })
}

export function buildAllTrendsListEntries({
  favoriteItems,
  customItems,
  labItems,
}: Record<'favoriteItems' | 'customItems' | 'labItems', Items>): AllTrendsListEntry[] {
  const sections: [Section, TextKey, Items][] = [
    ['favorites', 'metricHome.favoritesSection', favoriteItems],
    ['custom', 'metricHome.customMetricsSection', customItems],
    ['lab', 'metricHome.labTrendsSection', labItems],
  ]
  const entries: AllTrendsListEntry[] = []
  let selectionIndex = 0
  for (const [section, label, items] of sections) {
    if (items.length === 0) continue
    const favorite = section === 'favorites'
    const key = `section:${section}`
    entries.push({ kind: 'section', key, section, label, count: items.length, favorite })
    items.forEach((item, index) => {
      entries.push({
        kind: 'metric',
        key: `metric:${item.canonicalName}`,
        section,
        item,
        cardPosition: cardPositionOf(index, items.length),
        selectionIndex,
        showCustomTag: section !== 'custom',
        favorite,
      })
      selectionIndex += 1
    })
  }
  return entries
}

function cardPositionOf(index: number, count: number): CardPosition {
  if (count === 1) return 'single'
  if (index === 0) return 'first'
  return index === count - 1 ? 'last' : 'middle'
}
