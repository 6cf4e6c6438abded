import { StyleSheet, View } from 'react-native'
import { L } from '@/ui/tokens'

/**
 * Stands inside a small button and widens it for fingers: by so much to all sides, or else up to the height that they
 * need. (`hitSlop` does nothing in the browser.)
 */
export function TouchSlop({ by }: { by?: number }) {
  // A phone leaves out views that show nothing, and fingers would find none there.
  if (by !== undefined)
    return <View collapsable={false} style={{ position: 'absolute', inset: -by }} />
  return (
    <View style={styles.middle}>
      <View collapsable={false} style={styles.finger} />
    </View>
  )
}

const styles = StyleSheet.create({
  middle: { position: 'absolute', inset: 0, justifyContent: 'center' },
  finger: { height: L.touchMin },
})
