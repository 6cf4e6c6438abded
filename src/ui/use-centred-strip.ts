import { useEffect, useRef } from 'react'
import type {
  LayoutChangeEvent,
  NativeScrollEvent,
  NativeSyntheticEvent,
  ScrollViewInstance,
} from 'react-native'
import { L } from '@/ui/tokens'

/** So much of what stands beside the chosen one is seen, too. */
const MARGIN = L.space.lg

/**
 * A row of choices that opens with the chosen one in the middle, and brings a newly chosen one whole into view. Where
 * they stand in steps of one width, it also begins with a whole one.
 */
export function useCentredStrip(selected: string, step = 1) {
  const scroll = useRef<ScrollViewInstance>(null)
  const places = useRef(new Map<string, { x: number; width: number }>())
  const strip = useRef({ width: 0, contentWidth: 0, offset: 0 })
  /** The one that was last brought into view. */
  const shown = useRef<string | null>(null)

  function show() {
    const place = places.current.get(selected)
    const { width, contentWidth, offset } = strip.current
    if (!place || width === 0 || contentWidth === 0 || shown.current === selected) return
    const isFirst = shown.current === null
    shown.current = selected
    const isInView = place.x - MARGIN >= offset && place.x + place.width + MARGIN <= offset + width
    if (isInView && !isFirst) return
    const most = Math.max(0, contentWidth - width)
    const middle = Math.round((place.x + place.width / 2 - width / 2) / step) * step
    const x = Math.min(most, Math.max(0, middle))
    scroll.current?.scrollTo({ x, animated: !isFirst })
  }
  useEffect(show)

  function measure(change: Partial<typeof strip.current>) {
    Object.assign(strip.current, change)
    show()
  }

  return {
    /** For the scroll view. */
    view: {
      ref: scroll,
      scrollEventThrottle: 32,
      onLayout: ({ nativeEvent }: LayoutChangeEvent) =>
        measure({ width: nativeEvent.layout.width }),
      onContentSizeChange: (contentWidth: number) => measure({ contentWidth }),
      onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
        measure({ offset: nativeEvent.contentOffset.x }),
    },
    /** To be called with the layout of each choice. */
    place(key: string, { x, width }: { x: number; width: number }) {
      places.current.set(key, { x, width })
      show()
    },
  }
}
