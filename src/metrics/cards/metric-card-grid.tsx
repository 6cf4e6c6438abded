import { Children, type ReactNode, useDeferredValue } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { getContainerLayout } from '@/ui/adaptive-layout'
import { useMeasuredWidth } from '@/ui/measured-width'
import { L } from '@/ui/tokens'

/** As many as a large screen shows at once. */
const FIRST_CARDS = 6

/** Cards side by side where there is room for two. */
export function MetricCardGrid({ children }: { children: ReactNode }) {
  const { width, onLayout } = useMeasuredWidth(0)
  const { cardWidth } = getContainerLayout(width, useWindowDimensions().fontScale)
  const cards = Children.toArray(children)
  // The screen opens with what can be seen of it. Drawing forty charts takes a phone a while.
  const count = useDeferredValue(cards.length, FIRST_CARDS)
  return (
    <View style={styles.grid} onLayout={onLayout}>
      {Children.map(cards.slice(0, count), (card) => (
        <View style={{ width: width > 0 ? cardWidth : '100%' }}>{card}</View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: L.responsive.gap },
})
