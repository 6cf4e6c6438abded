import { useCallback, useState } from 'react'
import type { LayoutChangeEvent } from 'react-native'

/** The width of the area that `onLayout` is given to, for what is drawn to measure. */
export function useMeasuredWidth(initial = 320) {
  const [width, setWidth] = useState(initial)
  const onLayout = useCallback(({ nativeEvent }: LayoutChangeEvent) => {
    const measured = nativeEvent.layout.width
    // Phones report fractions that change without anything having moved.
    if (measured > 0) setWidth((held) => (Math.abs(measured - held) > 0.5 ? measured : held))
  }, [])
  return { width, onLayout }
}
