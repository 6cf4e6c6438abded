const tiers = ['tiny', 'compact', 'regular'] as const

export type LayoutTier = (typeof tiers)[number]

/** One size for each tier, from the smallest window to the largest. */
type SizeTable = Record<string, readonly [tiny: number, compact: number, regular: number]>
type Sizes<Table extends SizeTable> = { readonly [Name in keyof Table]: number }

const onboardingSizes = {
  greetingTopPadding: [40, 76, 112],
  greetingBottomPadding: [16, 22, 30],
  greetingHeroPaddingTop: [0, 6, 14],
  greetingMarkSize: [70, 78, 88],
  greetingTitleMarginTop: [18, 24, 34],
  greetingTitleFontSize: [26, 28, 30],
  greetingTitleLineHeight: [34, 36, 39],
  greetingBodyMarginTop: [12, 14, 18],
  greetingBodyFontSize: [14, 14.5, 15],
  greetingBodyLineHeight: [23, 25, 28],
  introTopPadding: [0, 2, 4],
  introBottomPadding: [12, 20, 30],
  introHorizontalPadding: [28, 30, 32],
  introTopBarHeight: [34, 40, 44],
  introArtHeight: [148, 188, 220],
  introArtMarginTop: [6, 10, 18],
  introCopyMarginTop: [16, 24, 36],
  introTitleFontSize: [25, 28, 30],
  introTitleLineHeight: [33, 36, 39],
  introBodyMarginTop: [10, 13, 16],
  introBodyFontSize: [14, 14.5, 15],
  introBodyLineHeight: [22, 24, 26],
  introDotsMarginBottom: [10, 14, 18],
  primaryButtonMinHeight: [46, 50, 54],
  ctaSafeGap: [14, 18, 24],
  medFooterPaddingTop: [10, 12, 14],
  medScrollBottomPadding: [18, 24, 34],
  medHeroPaddingTop: [0, 2, 6],
  medPreviewHeight: [48, 52, 56],
  medPreviewMarginBottom: [10, 12, 16],
  medTitleFontSize: [25, 27, 29],
  medTitleLineHeight: [33, 35, 37],
} as const

const authSizes = {
  glow: [320, 400, 460],
  mark: [88, 104, 116],
  spacerTop: [32, 72, 94],
  titleSize: [27, 30, 30],
  taglineSize: [16, 18, 18],
  bodySize: [13.5, 14.5, 14.5],
  gapTitle: [24, 32, 32],
  ctaSafeGap: [14, 24, 24],
} as const

export type OnboardingLayout = { readonly variant: LayoutTier } & Sizes<typeof onboardingSizes>
export type AuthLayout = { readonly tier: LayoutTier } & Sizes<typeof authSizes>

const onboardingLayouts = forEachTier((variant): OnboardingLayout => {
  return { variant, ...sizesOf(onboardingSizes, variant) }
})
const authLayouts = forEachTier((tier): AuthLayout => ({ tier, ...sizesOf(authSizes, tier) }))

/** The sizes of the first-run screens for a window. */
export function getOnboardingLayout(width: number, height: number): OnboardingLayout {
  return onboardingLayouts[tierOf(width, height)]
}

/** The sizes of the sign-in screen for a window. */
export function getAuthLayout(width: number, height: number): AuthLayout {
  return authLayouts[tierOf(width, height)]
}

function tierOf(width: number, height: number): LayoutTier {
  if (width < 370 || height < 700) return 'tiny'
  return width < 390 || height < 780 ? 'compact' : 'regular'
}

function forEachTier<Layout>(layOut: (tier: LayoutTier) => Layout): Record<LayoutTier, Layout> {
  return { tiny: layOut('tiny'), compact: layOut('compact'), regular: layOut('regular') }
}

function sizesOf<Table extends SizeTable>(table: Table, tier: LayoutTier): Sizes<Table> {
  const column = tiers.indexOf(tier)
  const sizes = Object.entries(table).map(([name, each]) => [name, each[column]])
  return Object.fromEntries(sizes)
}
