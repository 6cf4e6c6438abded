import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'

interface TabSceneProps {
  children?: ReactNode
  style?: StyleProp<ViewStyle>
}

/** What a tab's screen stands in. */
export function TabScene({ children, style }: TabSceneProps) {
  return <View style={[styles.scene, style]}>{children}</View>
}

const styles = StyleSheet.create({ scene: { flex: 1 } })
