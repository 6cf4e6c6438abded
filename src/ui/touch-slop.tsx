import { View } from 'react-native'

/** Stands inside a small button and widens it for fingers. (`hitSlop` does nothing in the browser.) */
export function TouchSlop({ by }: { by: number }) {
  return <View style={{ position: 'absolute', inset: -by }} />
}
