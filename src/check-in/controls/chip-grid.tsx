import { Children, type ReactNode } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { cutIntoRows } from '@/check-in/controls/chip-rows'
import { useMeasuredWidth } from '@/ui/measured-width'

interface ChipGridProps {
  columns: number
  compact?: boolean
  children: ReactNode
}

/** With small type, a chip needs so much of the usual room. */
const COMPACT_SIZE = 0.85

/** Chips in equal columns, as many as asked for where the width and the size of the text allow it. */
export function ChipGrid({ columns, compact = false, children }: ChipGridProps) {
  const { fontScale } = useWindowDimensions()
  const { width, onLayout } = useMeasuredWidth(0)
  const room = compact ? width / COMPACT_SIZE : width
  const rows = cutIntoRows(Children.toArray(children), columns, room || null, fontScale)
  const gap = { gap: compact ? 6 : 10 }
  return (
    <View onLayout={onLayout} style={gap}>
      {rows.map((row, index) => (
        <View key={index} style={[styles.row, gap]}>
          {row.map((chip, position) => (
            <View key={position} style={styles.cell}>
              {chip}
            </View>
          ))}
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  cell: { flex: 1, minWidth: 0 },
})
