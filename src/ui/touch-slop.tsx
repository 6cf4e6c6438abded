import { View } from 'react-native'

/** Stands inside a small button and widens it for fingers. (`hitSlop` does nothing in the browser.) */
export function TouchSlop({ by }: { by: number }) {
  // A phone leaves out views that show nothing, and fingers would find none there.
  return <View collapsable={false} style={{ position: 'absolute', inset: -by }} />
}
