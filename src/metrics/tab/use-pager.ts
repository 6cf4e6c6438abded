import { useFocusEffect } from 'expo-router'
import { type ComponentRef, useCallback, useEffect, useRef, useState } from 'react'
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'
import type { ScrollView } from '@/ui/scroll-view'

/** After so long without a movement the pager rests; browsers don't tell the end of a swipe. */
const REST_MS = 150

interface PagerState {
  page: number
  /** The page that the pager heads for by itself. Until it is there, `page` doesn't follow the movement. */
  target: number | null
  offset: number
  /** What the person came to the page for. */
  errand: { page: number; run: () => void } | null
}

/** Pages side by side, each as wide as the window, of which the one in view follows the finger. */
export function usePager({ pageWidth, firstPage }: { pageWidth: number; firstPage: number }) {
  const still = useReduceMotionEnabled()
  const ref = useRef<ComponentRef<typeof ScrollView>>(null)
  const [page, setPage] = useState(firstPage)
  const state = useRef<PagerState>({ page: firstPage, target: null, offset: 0, errand: null })
  const restTimer = useRef<ReturnType<typeof setTimeout>>(undefined)

  const follow = useCallback(
    (offset: number) => {
      const now = state.current
      now.offset = offset
      const nearest = pageWidth > 0 ? Math.max(0, Math.round(offset / pageWidth)) : 0
      const isThere = Math.abs(offset - nearest * pageWidth) <= 1
      if (now.target !== null && !(isThere && nearest === now.target)) return
      now.target = null
      now.page = nearest
      setPage(nearest)
      if (!isThere || !now.errand) return
      const { errand } = now
      now.errand = null
      if (errand.page === nearest) errand.run()
    },
    [pageWidth],
  )

  const showPage = useCallback(
    (next: number, animated = false) => {
      const now = state.current
      const x = next * pageWidth
      now.page = next
      now.target = next
      setPage(next)
      ref.current?.scrollTo({ x, animated })
      // Where nothing moves, nothing will be heard.
      if (Math.abs(now.offset - x) <= 1) follow(x)
    },
    [pageWidth, follow],
  )

  // Another width moves every page, and a browser forgets where a hidden pager stood.
  useFocusEffect(
    useCallback(() => {
      const frame = requestAnimationFrame(() => showPage(state.current.page))
      return () => cancelAnimationFrame(frame)
    }, [showPage]),
  )
  useEffect(() => () => clearTimeout(restTimer.current), [])

  return {
    page,
    showPage,
    /** Moves on to the page, and once it stands there does what the person came for. */
    goTo(next: number, run?: () => void) {
      state.current.errand = run ? { page: next, run } : null
      showPage(next, !still)
    },
    scrollViewProps: {
      ref,
      horizontal: true,
      pagingEnabled: true,
      // Less than a frame, or Android may leave out the last one.
      scrollEventThrottle: 16,
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
        const { x } = nativeEvent.contentOffset
        follow(x)
        clearTimeout(restTimer.current)
        restTimer.current = setTimeout(() => {
          const { target } = state.current
          // A browser gives up a movement when the pages change meanwhile.
          if (target === null) follow(x)
          else showPage(target)
        }, REST_MS)
      },
      onScrollBeginDrag() {
        state.current.target = null
      },
    },
  }
}
