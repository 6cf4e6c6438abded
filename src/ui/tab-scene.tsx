import { useIsFocused } from 'expo-router'
import { createContext, type ReactNode, useContext } from 'react'
import { KeyboardAvoidingView, type StyleProp, StyleSheet, type ViewStyle } from 'react-native'

/** How far below the upper edge of the screen the tabs begin, where something stands above them. */
export const TabSceneTop = createContext(0)

interface TabSceneProps {
  children?: ReactNode
  style?: StyleProp<ViewStyle>
}

/** What a tab's screen stands in. The keyboard covers nothing of it. */
export function TabScene({ children, style }: TabSceneProps) {
  return (
    <KeyboardAvoidingView
      behavior="padding"
      // It reckons with its place within its parent, which begins where the tabs do.
      keyboardVerticalOffset={useContext(TabSceneTop)}
      enabled={useIsFocused()}
      style={[styles.scene, style]}
    >
      {children}
    </KeyboardAvoidingView>
  )
}

const styles = StyleSheet.create({ scene: { flex: 1 } })
