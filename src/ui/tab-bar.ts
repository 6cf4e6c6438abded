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

export const IPAD_TOP_TAB_MIN_WIDTH = 700

/** Whether the tabs stand above their screens: on wide iPads, never on Android. */
export function shouldUseIpadTopTabBar(width: number, platform: string, isTablet: boolean) {
  const isWide = Number.isFinite(width) && width >= IPAD_TOP_TAB_MIN_WIDTH
  return platform === 'ios' && isTablet && isWide
}

/** The space above a tab screen's content: its own on top of the system's bar, or below a tab bar there. */
export function getTabSceneTopPadding(topInset: number, base: number, hasTopTabBar = false) {
  return hasTopTabBar ? base : base + cleanInset(topInset)
}
