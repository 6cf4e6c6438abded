import { Children, type ReactNode } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { getContainerLayout } from '@/ui/adaptive-layout'
import { useMeasuredWidth } from '@/ui/measured-width'
import { L } from '@/ui/tokens'

/** Cards side by side where there is room for two. */
export function MetricCardGrid({ children }: { children: ReactNode }) {
  const { width, onLayout } = useMeasuredWidth(0)
  const { cardWidth } = getContainerLayout(width, useWindowDimensions().fontScale)
  return (
    <View style={styles.grid} onLayout={onLayout}>
      {Children.map(children, (card) =>
        card ? <View style={{ width: width > 0 ? cardWidth : '100%' }}>{card}</View> : null,
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: L.responsive.gap },
})
