import type { UniversalTrendSummary } from '@/trends/trends-api'

type Item = Pick<UniversalTrendSummary, 'canonicalName' | 'count' | 'isCustom' | 'mergeProtected'>

/** So many trends are joined at a time. */
export const INLINE_MERGE_SELECTION_LIMIT = 2

export function toggleInlineMergeSelection(selected: readonly string[], name: string) {
  if (selected.includes(name)) return selected.filter((other) => other !== name)
  return selected.length < INLINE_MERGE_SELECTION_LIMIT ? [...selected, name] : selected
}

export function canContinueInlineMerge(selected: readonly string[], items: readonly Item[]) {
  const isProtected = items.some(
    ({ canonicalName, mergeProtected }) => mergeProtected && selected.includes(canonicalName),
  )
  return selected.length === INLINE_MERGE_SELECTION_LIMIT && !isProtected
}

/** First the trend that stays, which the other one joins: that of lab reports, or the longer one. */
export function orderInlineMergeSelection(selected: readonly string[], items: readonly Item[]) {
  const find = (name: string) => items.find(({ canonicalName }) => canonicalName === name)
  return [...selected].sort((a, b) => {
    const [first, second] = [find(a), find(b)]
    if (first && second && first.isCustom !== second.isCustom) return first.isCustom ? 1 : -1
    return (second?.count ?? 0) - (first?.count ?? 0)
  })
}
