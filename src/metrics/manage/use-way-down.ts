import { useRef, useState } from 'react'
import type { LayoutChangeEvent, NativeScrollEvent, NativeSyntheticEvent } from 'react-native'
import type { FlatList } from '@/ui/scroll-view'

/** What follows a long list: whether it is out of sight, and the way there. */
export function useWayDown<Row>() {
  const list = useRef<FlatList<Row>>(null)
  const sizes = useRef({ content: 0, view: 0, scrolled: 0, below: 0 })
  const [isOutOfSight, setIsOutOfSight] = useState(false)
  function measure(known: Partial<typeof sizes.current>) {
    const { content, view, scrolled, below } = Object.assign(sizes.current, known)
    setIsOutOfSight(view > 0 && content - scrolled - view >= below)
  }
  return {
    isOutOfSight,
    goDown: () => list.current?.scrollToEnd(),
    measureBelow: ({ nativeEvent }: LayoutChangeEvent) =>
      measure({ below: nativeEvent.layout.height }),
    listProps: {
      ref: list,
      scrollEventThrottle: 100,
      onLayout: ({ nativeEvent }: LayoutChangeEvent) =>
        measure({ view: nativeEvent.layout.height }),
      onContentSizeChange: (_width: number, content: number) => measure({ content }),
      onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
        measure({ scrolled: nativeEvent.contentOffset.y }),
    },
  }
}
