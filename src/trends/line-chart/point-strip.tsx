import { type ComponentRef, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { mouseDrag } from '@/platform/mouse-drag'
import { ChartTouchArea } from '@/trends/chart-touch-area'
import { type ChartPoint, nearestPointIndex, placePoints } from '@/trends/line-chart/chart-points'
import { TrendSvg } from '@/trends/line-chart/trend-svg'
import { ScrollView } from '@/ui/scroll-view'

const POINT_WIDTH = 26
const HEIGHT = 150
const SIDE = 18

interface PointStripProps {
  points: readonly ChartPoint[]
  refLow: number | null
  refHigh: number | null
  unit?: string | null
  /** Of what can be seen at once. */
  width: number
  selected: number | null
  onSelect: (index: number) => void
}

/** The chart with room for a finger at each point, opened at the newest. A drag moves it, a tap selects. */
export function PointStrip({
  points,
  refLow,
  refHigh,
  unit,
  width: shownWidth,
  selected,
  onSelect,
}: PointStripProps) {
  const width = Math.max(0, shownWidth - 2 * SIDE, points.length * POINT_WIDTH)
  const placed = useMemo(
    () => placePoints(points, width, HEIGHT, refLow, refHigh),
    [points, width, refLow, refHigh],
  )
  const select = useCallback(
    (x: number) => onSelect(nearestPointIndex(placed, x)),
    [placed, onSelect],
  )

  // As one picture, many years could exhaust a phone's memory: a screen on either side of the visible part is drawn.
  const [screen, setScreen] = useState(() => Math.floor(width / shownWidth))
  const from = Math.max(0, (screen - 1) * shownWidth)
  const to = Math.min(width, (screen + 3) * shownWidth)

  const scroll = useRef<ComponentRef<typeof ScrollView>>(null)
  useEffect(() => {
    if (scroll.current) return mouseDrag.subscribe(scroll.current)
  }, [])
  return (
    <ScrollView
      ref={scroll}
      horizontal
      showsHorizontalScrollIndicator={false}
      overScrollMode="never"
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) =>
        setScreen(Math.max(0, Math.floor((nativeEvent.contentOffset.x - SIDE) / shownWidth)))
      }
      onContentSizeChange={() => scroll.current?.scrollToEnd({ animated: false })}
      style={styles.strip}
      contentContainerStyle={styles.content}
    >
      <ChartTouchArea onTouch={select} tapOnly>
        <TrendSvg
          points={placed}
          refLow={refLow}
          refHigh={refHigh}
          unit={unit}
          width={width}
          height={HEIGHT}
          selected={selected}
          forceDots
          from={from}
          to={to}
        />
      </ChartTouchArea>
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  strip: { flexGrow: 0 },
  content: { paddingHorizontal: SIDE },
})
