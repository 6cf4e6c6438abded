import { type ComponentRef, type Ref, useImperativeHandle, useRef } from 'react'
import { type ScrollViewProps, View, type ViewProps } from 'react-native'
import type { LongListParts } from '@/ui/long-list-parts'
import { ScrollView } from '@/ui/scroll-view'

/**
 * A browser gives no size to a screen that is out of sight, and says that it stands at its top. A list would take
 * its rows for empty, draw all of them and lose the person's place; so these parts keep both from it.
 */
export const LONG_LIST_PARTS: LongListParts = {
  CellRendererComponent: Cell,
  renderScrollComponent: ({ onScroll, ...view }: ScrollViewProps) => (
    <ScrollView
      {...view}
      onScroll={(event) => {
        if (event.nativeEvent.layoutMeasurement.height > 0) onScroll?.(event)
      }}
    />
  ),
}

interface Measurable {
  readonly clientWidth: number
  readonly clientHeight: number
}

function Cell({ ref, ...view }: ViewProps & { ref?: Ref<Measurable> }) {
  const element = useRef<ComponentRef<typeof View>>(null)
  const lastHeight = useRef(0)
  useImperativeHandle(ref, () => {
    const read = () => element.current as unknown as Measurable
    return {
      get clientWidth() {
        return read().clientWidth
      },
      get clientHeight() {
        lastHeight.current = read().clientHeight || lastHeight.current
        return lastHeight.current
      },
    }
  }, [])
  return <View ref={element} {...view} />
}
