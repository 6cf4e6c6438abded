/** The tabs that keep what they show in memory. */
export type Tab = 'timeline' | 'metrics' | 'me' | 'today'

const changed = new Set<Tab>()

/** Tells a tab that its data changed, for the next time it comes into view. */
export function markDirty(tab: Tab) {
  changed.add(tab)
}

/** Whether the tab's data changed since it last asked. */
export function consumeDirty(tab: Tab) {
  return changed.delete(tab)
}
