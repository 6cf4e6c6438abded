import { type ReactNode, useContext } from 'react'
import { type StyleProp, StyleSheet, useWindowDimensions, type ViewStyle } from 'react-native'
import { SheetRoom } from '@/ui/bottom-sheet'
import { ScrollView } from '@/ui/scroll-view'
import { L } from '@/ui/tokens'

/** The least height in which a title and buttons may stand still and leave a field and its neighbours in sight. */
const LEAST_HEIGHT = 500

interface SheetFormProps {
  /** Above the fields. */
  head: ReactNode
  /** Below them: what to do with the whole. */
  foot?: ReactNode
  style?: StyleProp<ViewStyle>
  contentStyle?: StyleProp<ViewStyle>
  children: ReactNode
}

/**
 * Fields in a sheet. They scroll between their title and their buttons; where the keyboard leaves too little for
 * that, all of it scrolls.
 */
export function SheetForm({ head, foot, style, contentStyle, children }: SheetFormProps) {
  const room = useContext(SheetRoom)
  const isLow = room < LEAST_HEIGHT * useWindowDimensions().fontScale
  // The fields keep their place among the elements, and so the keyboard.
  return (
    <>
      {!isLow && head}
      <ScrollView
        style={[styles.scroll, !isLow && styles.belowHead, style]}
        contentContainerStyle={[styles.fields, contentStyle]}
        overScrollMode="never"
      >
        {isLow && head}
        {children}
        {isLow && foot}
      </ScrollView>
      {!isLow && foot}
    </>
  )
}

const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1 },
  belowHead: { marginTop: L.space.lg },
  fields: { gap: L.space.lg, paddingBottom: L.space.lg },
})
