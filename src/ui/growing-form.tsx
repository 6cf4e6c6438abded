import {
  type ComponentProps,
  createContext,
  createRef,
  use,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { type ScrollViewInstance, View, type ViewInstance, type ViewProps } from 'react-native'
import { ScrollView } from '@/ui/scroll-view'
import { L } from '@/ui/tokens'

/** So much of what stands above the news stays in sight: it is the field in which one types. */
const FIELD_HEIGHT = L.touchMin + L.space.lg

function createScroller() {
  const view = createRef<ScrollViewInstance>()
  let news: ViewInstance | null = null
  let height = 0
  let offset = 0

  function reveal() {
    const content = view.current?.getInnerViewRef()
    if (!content) return
    news?.measureLayout(content, (_left, top, _width, newsHeight) => {
      const hidden = top + newsHeight + L.space.sm - (offset + height)
      const way = Math.min(hidden, top - FIELD_HEIGHT - offset)
      if (way > 0) view.current?.scrollTo({ y: offset + way })
    })
  }
  return {
    view,
    announce(latest: ViewInstance | null) {
      news = latest
      reveal()
    },
    /** The keyboard may come later than the news. */
    resize(next: number) {
      height = next
      reveal()
    },
    move(next: number) {
      offset = next
    },
  }
}

const Announce = createContext<(news: ViewInstance | null) => void>(() => {})

/** Scrolls on where something comes up below its lower edge, which with an open keyboard is soon. */
export function GrowingForm(props: Omit<ComponentProps<typeof ScrollView>, 'ref'>) {
  const [scroller] = useState(createScroller)
  return (
    <Announce value={scroller.announce}>
      <ScrollView
        {...props}
        ref={scroller.view}
        onLayout={(event) => {
          scroller.resize(event.nativeEvent.layout.height)
          props.onLayout?.(event)
        }}
        onScroll={(event) => {
          scroller.move(event.nativeEvent.contentOffset.y)
          props.onScroll?.(event)
        }}
      />
    </Announce>
  )
}

/** What comes up in such a form while one types in the field above it. */
export function FormNews(props: Omit<ViewProps, 'onLayout'>) {
  const announce = use(Announce)
  const view = useRef<ViewInstance>(null)
  useLayoutEffect(() => () => announce(null), [announce])
  return <View {...props} ref={view} onLayout={() => announce(view.current)} />
}
