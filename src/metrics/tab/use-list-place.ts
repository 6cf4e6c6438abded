import { useFocusEffect } from 'expo-router'
import { useCallback, useRef } from 'react'
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native'
import {
  peekAllTrendsScrollOffset,
  rememberAllTrendsScrollOffset,
} from '@/metrics/metrics-overviews'
import type { FlatList } from '@/ui/scroll-view'

const CLOSE = 4
/** A list that has become shorter never gets there, and must not draw the person to its end for ever. */
const LONGEST_RETURN_MS = 1000

/** Brings the person back to where they stood in the list, also in one that was built anew. */
export function useListPlace<Item>() {
  const listRef = useRef<FlatList<Item>>(null)
  const isFocused = useRef(false)
  /** The place to return to. The list gets there once it is long enough. */
  const wanted = useRef(0)

  const restore = useCallback(() => {
    if (wanted.current > 0) {
      listRef.current?.scrollToOffset({ offset: wanted.current, animated: false })
    }
  }, [])

  useFocusEffect(
    useCallback(() => {
      isFocused.current = true
      wanted.current = peekAllTrendsScrollOffset()
      const frame = requestAnimationFrame(restore)
      const timer = setTimeout(() => {
        wanted.current = 0
      }, LONGEST_RETURN_MS)
      return () => {
        cancelAnimationFrame(frame)
        clearTimeout(timer)
        isFocused.current = false
      }
    }, [restore]),
  )

  return {
    listRef,
    onContentSizeChange: restore,
    onScrollBeginDrag() {
      wanted.current = 0
    },
    onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
      const { y } = nativeEvent.contentOffset
      const isOnTheWay = wanted.current > 0 && Math.abs(y - wanted.current) > CLOSE
      // A list that is being hidden may say that it stands at its top.
      if (!isFocused.current || isOnTheWay) return
      wanted.current = 0
      rememberAllTrendsScrollOffset(y)
    },
  }
}
