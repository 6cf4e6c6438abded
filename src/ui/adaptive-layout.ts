import { L } from '@/ui/tokens'

const R = L.responsive
const WIDE_MIN = 700
const MIDDLE_WIDTH = 660
const GRID_GAP = 12

export type LayoutPurpose = 'overview' | 'reading' | 'form'

export interface AdaptiveLayout {
  readonly contentPadding: number
  readonly contentMaxWidth: number
  readonly contentWidth: number
  readonly gridColumns: number
  readonly gridGap: number
  readonly gridCardWidth: number
  readonly bottomActionMaxWidth: number
  readonly sheetMaxWidth: number
  readonly isWide: boolean
}

export interface ContainerLayout {
  readonly columns: number
  readonly choiceColumns: number
  readonly cardWidth: number
  readonly focusedCardWidth: number
  readonly inlineMedication: boolean
}

export interface IpadWorkspaceLayout {
  readonly enabled: boolean
  readonly width: number
  readonly padding: number
  readonly gap: number
  readonly listWidth: number
  readonly previewWidth: number
  readonly medicationWidth: number
  readonly recordWidth: number
}

/** The measures of a whole screen, from the window's width and what the screen is for. */
export function getAdaptiveLayout(window: {
  width: number
  purpose?: LayoutPurpose
}): AdaptiveLayout {
  return adaptiveLayout(window.width, window.purpose ?? 'overview')
}

/** The measures of a container inside a screen, from the width it last had (0 before its first layout). */
export function getContainerLayout(width: number, fontScale = 1): ContainerLayout {
  return containerLayout(Math.max(0, width), Math.max(1, fontScale))
}

/** The measures of two panes side by side on a very wide screen. */
export function getIpadWorkspaceLayout(window: {
  width: number
  fontScale: number
  isPad: boolean
}): IpadWorkspaceLayout {
  const enabled =
    window.isPad && window.width >= R.workspaceMin && window.fontScale < R.workspaceFontScaleMax
  return workspaceLayout(window.width, enabled)
}

const adaptiveLayout = remember((width: number, purpose: LayoutPurpose): AdaptiveLayout => {
  const isWide = width >= WIDE_MIN
  const contentPadding = isWide ? 28 : 20
  const contentMaxWidth = Math.min(baseWidth(width), purposeWidth(purpose, contentPadding))
  const contentWidth = Math.max(0, Math.min(width, contentMaxWidth))
  const innerWidth = Math.max(0, contentWidth - 2 * contentPadding)
  const gridColumns = countGridColumns(innerWidth, isWide)
  const cardWidth = Math.floor((innerWidth - GRID_GAP * (gridColumns - 1)) / gridColumns)
  const actionWidth = Math.max(0, Math.min(width - 2 * contentPadding, R.formMax))
  return {
    contentPadding,
    contentMaxWidth,
    contentWidth,
    gridColumns,
    gridGap: GRID_GAP,
    gridCardWidth: Math.min(innerWidth, clamp(cardWidth, 130, 220)),
    bottomActionMaxWidth: actionWidth,
    sheetMaxWidth: actionWidth,
    isWide,
  }
})

function baseWidth(width: number): number {
  if (width >= R.overviewExpandMin) return Math.min(width, R.overviewMax)
  return width >= WIDE_MIN ? MIDDLE_WIDTH : width
}

function purposeWidth(purpose: LayoutPurpose, contentPadding: number): number {
  if (purpose === 'reading') return R.readingMax
  if (purpose === 'form') return R.formMax + 2 * contentPadding
  return Infinity
}

function countGridColumns(innerWidth: number, isWide: boolean): number {
  if (!isWide) return innerWidth < 272 ? 1 : 2
  if (innerWidth >= 740) return 4
  return innerWidth >= 600 ? 3 : 2
}

const containerLayout = remember((width: number, fontScale: number): ContainerLayout => {
  const columns = width >= 2 * R.cardMin * fontScale + R.gap ? 2 : 1
  return {
    columns,
    choiceColumns: clamp(Math.floor((width + 10) / (R.choiceMin * fontScale + 10)), 1, 4),
    cardWidth: Math.max(0, (width - (columns - 1) * R.gap) / columns),
    focusedCardWidth: Math.min(width, R.bodySignalFocusMax * fontScale),
    inlineMedication: width >= R.medicationInlineMin * fontScale,
  }
})

const workspaceLayout = remember((windowWidth: number, enabled: boolean): IpadWorkspaceLayout => {
  const width = Math.min(windowWidth, R.workspaceMax)
  const innerWidth = Math.max(0, width - 2 * R.workspacePadding)
  const panesWidth = Math.max(0, innerWidth - R.workspaceGap)
  return {
    enabled,
    width,
    padding: R.workspacePadding,
    gap: R.workspaceGap,
    listWidth: R.workspaceListWidth,
    previewWidth: Math.max(0, panesWidth - R.workspaceListWidth),
    medicationWidth: panesWidth * 0.6,
    recordWidth: panesWidth * 0.4,
  }
})

function clamp(value: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, value))
}

/**
 * Screens ask at every render. A size asked for lately gets the very same object back, so nothing
 * that depends on it has to be worked out again.
 */
function remember<Variant, Layout>(compute: (width: number, variant: Variant) => Layout) {
  const kept: { width: number; variant: Variant; layout: Layout }[] = []
  const keptMax = 16
  let next = 0
  return (width: number, variant: Variant): Layout => {
    for (const entry of kept) {
      if (entry.width === width && entry.variant === variant) return entry.layout
    }
    const layout = compute(width, variant)
    kept[next] = { width, variant, layout }
    next = (next + 1) % keptMax
    return layout
  }
}
