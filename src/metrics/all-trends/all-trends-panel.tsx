import { type Ref, useCallback, useEffect, useMemo, useState } from 'react'
import {
  type FlatListProps,
  type ListRenderItem,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import {
  type AllTrendsListEntry,
  arrangeTrends,
  createTrendSearch,
  type SectionEntry,
} from '@/metrics/all-trends/all-trends-list'
import { MetricCardRow } from '@/metrics/all-trends/metric-card-row'
import { TrendLedger } from '@/metrics/all-trends/trend-ledger'
import { TrendSearchField } from '@/metrics/all-trends/trend-search-field'
import { TrendFavoriteStar } from '@/metrics/favorites/trend-favorite-star'
import { useTrendFavorites } from '@/metrics/favorites/use-trend-favorites'
import { INLINE_MERGE_SELECTION_LIMIT } from '@/metrics/tab/merge-selection'
import type { TrendResultType } from '@/trends/trend-records'
import type { UniversalTrendSummary } from '@/trends/trends-api'
import { BrandSpinner } from '@/ui/brand-spinner'
import { isEnglish, t, type TextKey } from '@/ui/locale'
import { FlatList } from '@/ui/scroll-view'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface AllTrendsPanelProps extends Pick<
  FlatListProps<AllTrendsListEntry>,
  'onScroll' | 'onScrollBeginDrag' | 'onContentSizeChange' | 'style' | 'contentContainerStyle'
> {
  items: readonly UniversalTrendSummary[]
  itemsLoaded: boolean
  onOpen: (canonicalName: string) => void
  /** Two trends are being chosen, to be joined. */
  mergeSelectionMode?: boolean
  selectedNames?: readonly string[]
  onToggleSelection?: (canonicalName: string) => void
  listRef?: Ref<FlatList<AllTrendsListEntry>>
  /** The width and the space at the sides of all that the list holds. */
  frameStyle?: StyleProp<ViewStyle>
}

const NONE_SELECTED: readonly string[] = []
const DO_NOTHING = () => {}

/** Every trend that the person has: the starred ones, their own, and those of lab reports. */
export function AllTrendsPanel({
  items,
  itemsLoaded,
  onOpen,
  mergeSelectionMode = false,
  selectedNames = NONE_SELECTED,
  onToggleSelection = DO_NOTHING,
  listRef,
  frameStyle,
  ...list
}: AllTrendsPanelProps) {
  const { favorites, favoriteSet, loaded: favoritesLoaded, prune } = useTrendFavorites()
  const [query, setQuery] = useState('')
  const search = useMemo(() => createTrendSearch(items), [items])
  const entries = useMemo(
    // The rows wait for their stars, a moment at most, or they would change places before the person's eyes.
    () => (favoritesLoaded ? arrangeTrends(search(query), favorites) : []),
    [search, query, favorites, favoritesLoaded],
  )
  const [chosenTypes, setChosenTypes] = useState<ReadonlyMap<string, TrendResultType>>(new Map())
  const chooseType = useCallback(
    (name: string, type: TrendResultType) =>
      setChosenTypes((chosen) => new Map(chosen).set(name, type)),
    [],
  )

  useEffect(() => {
    if (!itemsLoaded || !favoritesLoaded) return
    const shown = new Set(items.map(({ canonicalName }) => canonicalName))
    const areAllShown = favorites.every(({ canonicalName }) => shown.has(canonicalName))
    // What fails is tried again with the next change.
    if (!areAllShown) prune(shown).catch(() => {})
  }, [items, itemsLoaded, favorites, favoritesLoaded, prune])

  const renderItem: ListRenderItem<AllTrendsListEntry> = ({ item: entry }) => {
    if (entry.kind === 'section') {
      return (
        <View style={frameStyle}>
          <SectionHeader section={entry} />
        </View>
      )
    }
    const { item, cardPosition, selectionIndex, showCustomTag, favorite } = entry
    const selected = selectedNames.includes(item.canonicalName)
    return (
      <View style={frameStyle}>
        <MetricCardRow
          item={item}
          cardPosition={cardPosition}
          selectionIndex={selectionIndex}
          showCustomTag={showCustomTag}
          favorite={favorite}
          chosenType={chosenTypes.get(item.canonicalName)}
          onChooseType={chooseType}
          onOpen={onOpen}
          selectionMode={mergeSelectionMode}
          selected={selected}
          selectionDisabled={
            item.mergeProtected ||
            (!selected && selectedNames.length >= INLINE_MERGE_SELECTION_LIMIT)
          }
          onToggleSelection={onToggleSelection}
        />
      </View>
    )
  }

  const isSearching = query.trim() !== ''
  const custom = items.filter(({ isCustom }) => isCustom).length
  const hasFavoriteRow = entries[0]?.section === 'favorites'
  return (
    <FlatList
      {...list}
      ref={listRef}
      data={entries}
      keyExtractor={({ key }) => key}
      renderItem={renderItem}
      ListHeaderComponent={
        <View style={[frameStyle, styles.header]}>
          <TrendSearchField onSearch={setQuery} />
          {itemsLoaded && favoritesLoaded && (
            <TrendLedger
              favorites={items.filter((item) => favoriteSet.has(item.canonicalName)).length}
              custom={custom}
              lab={items.length - custom}
            />
          )}
          {favoritesLoaded && !hasFavoriteRow && !isSearching && items.length > 0 && (
            <FavoritesHint />
          )}
        </View>
      }
      ListEmptyComponent={
        <View style={[frameStyle, styles.empty]}>
          {!itemsLoaded && <BrandSpinner size="large" />}
          {itemsLoaded && favoritesLoaded && (
            <Text style={styles.emptyText}>
              {t(isSearching ? 'metricHome.allTrendsNoMatches' : 'metricHome.allTrendsEmptyBody')}
            </Text>
          )}
        </View>
      }
      initialNumToRender={12}
      maxToRenderPerBatch={8}
      updateCellsBatchingPeriod={32}
      windowSize={5}
      scrollEventThrottle={16}
      showsVerticalScrollIndicator={false}
      overScrollMode="never"
    />
  )
}

function SectionHeader({ section }: { section: SectionEntry }) {
  const { label, count, favorite } = section
  return (
    <View style={styles.section}>
      {favorite && <TrendFavoriteStar selected />}
      <Text role="heading" style={[styles.sectionLabel, isEnglish() && styles.capitals]}>
        {t<TextKey>(label, { count })}
      </Text>
    </View>
  )
}

/** Until there is a first star. */
function FavoritesHint() {
  return (
    <View style={styles.hint}>
      <TrendFavoriteStar selected={false} size={22} color={C.amber} />
      <View style={styles.hintWords}>
        <Text style={styles.hintTitle}>{t('metricHome.favoritesEmptyTitle')}</Text>
        <Text style={styles.hintText}>{t('metricHome.favoritesEmptySub')}</Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  header: { gap: L.space.md },
  section: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: L.space.xs,
    paddingTop: L.space.xl,
    paddingBottom: L.space.sm,
  },
  sectionLabel: { ...T.labelCjk, color: C.inkSoft },
  capitals: { ...T.label, textTransform: 'uppercase' },
  hint: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: L.space.md,
    padding: L.space.lg,
    borderRadius: L.radius.softCard,
    backgroundColor: C.amberSoft,
  },
  hintWords: { flex: 1, gap: 2 },
  hintTitle: { ...T.compactTitle, color: C.amberText },
  hintText: { ...T.caption, color: C.amberText },
  empty: { alignItems: 'center', paddingVertical: 48 },
  emptyText: { ...T.body, lineHeight: 22, textAlign: 'center', color: C.inkSoft },
})
