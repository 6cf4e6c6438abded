import { useCallback, useState } from 'react'
import type { LayoutChangeEvent } from 'react-native'
import { CHART_WIDTH } from '@/trends/tracks/time-scale'

/** As wide as its container, once that is known. */
export function useChartWidth() {
  const [width, setWidth] = useState(CHART_WIDTH)
  const measure = useCallback(
    ({ nativeEvent }: LayoutChangeEvent) => setWidth(nativeEvent.layout.width || CHART_WIDTH),
    [],
  )
  return [width, measure] as const
}
