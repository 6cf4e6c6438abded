import { type ComponentRef, type Ref, useImperativeHandle, useRef } from 'react'
import { View, type ViewProps } from 'react-native'

interface Measurable {
  readonly clientWidth: number
  readonly clientHeight: number
}

/**
 * Keeps its height while the screen is out of sight. There a browser gives no size to anything, and the list
 * would take its rows for empty, draw all of them and lose the person's place.
 */
export function ListCell({ ref, ...view }: ViewProps & { ref?: Ref<Measurable> }) {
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
