import { StyleSheet, View } from 'react-native'
import type { HeatLegendItem } from '@/body-signals/heat/heat-signals'
import { SIGNAL_HEAT } from '@/body-signals/signal-levels'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C } from '@/ui/tokens'

export function HeatLegend({ items }: { items: readonly HeatLegendItem[] }) {
  const unrecorded = { level: 0, label: t('timeline.signalUnrecorded') }
  return (
    <View style={styles.legend}>
      {[unrecorded, ...items].map(({ level, label, color }: HeatLegendItem) => (
        <View key={`${level} ${label}`} style={styles.item}>
          <View style={[styles.dot, { backgroundColor: color ?? SIGNAL_HEAT[level] }]} />
          <Text style={styles.label}>{label}</Text>
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  legend: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 12, rowGap: 7, marginTop: 16 },
  item: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  dot: { width: 12, height: 12, borderRadius: 4 },
  label: { fontSize: 11, color: C.inkSoft },
})
