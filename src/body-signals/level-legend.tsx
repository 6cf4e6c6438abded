import { StyleSheet, View } from 'react-native'
import { Text } from '@/ui/text'
import { C, T } from '@/ui/tokens'

/** What the levels of a signal are called, each behind a dot in its colour. */
export function LevelLegend({ levels }: { levels: readonly { label: string; color: string }[] }) {
  return (
    <View style={styles.levels}>
      {levels.map(({ label, color }, position) => (
        <View key={position} style={styles.level}>
          <View style={[styles.dot, { backgroundColor: color }]} />
          <Text style={styles.label}>{label}</Text>
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  levels: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 10, rowGap: 4 },
  level: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  dot: { width: 8, height: 8, borderRadius: 3 },
  label: { ...T.caption, color: C.inkSoft },
})
