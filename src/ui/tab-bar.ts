export interface TabBarMetrics {
  height: number
  paddingTop: number
  paddingBottom: number
}

function cleanInset(inset: number) {
  return Number.isFinite(inset) ? Math.max(0, inset) : 0
}

/** The tab bar above the system's own bar, whose height is the inset. */
export function getTabBarMetrics(bottomInset: number): TabBarMetrics {
  const inset = cleanInset(bottomInset)
  return { height: 60 + inset, paddingTop: 7, paddingBottom: Math.max(inset, 10) }
}

/** The space above a tab screen's content: its own on top of the system's bar. */
export function getTabSceneTopPadding(topInset: number, base: number): number {
  return base + cleanInset(topInset)
}
