import type { ReactNode } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'

interface RowTextProps {
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/**
 * What a row shows above its button, which says all of it to a screen reader. A press goes through to that button,
 * which can't hold the texts itself: a button within a button is one that nobody finds.
 */
export function RowText({ style, children }: RowTextProps) {
  return (
    <View aria-hidden pointerEvents="none" style={style}>
      {children}
    </View>
  )
}
