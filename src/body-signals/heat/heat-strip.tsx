import { StyleSheet, View } from 'react-native'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

/** The last two weeks, a cell for each day, today at the right. */
export function HeatStrip({ colors }: { colors: readonly string[] }) {
  return (
    <View>
      <View aria-hidden style={styles.strip}>
        {colors.map((color, day) => (
          <View key={day} style={[styles.day, { backgroundColor: color }]} />
        ))}
      </View>
      <View style={styles.ends}>
        <Text style={styles.end}>{t('timeline.signal14DaysAgo')}</Text>
        <Text style={styles.end}>{t('common.today')}</Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  strip: { flexDirection: 'row', gap: 3 },
  day: { flex: 1, aspectRatio: 1, maxHeight: L.responsive.heatStripMaxHeight, borderRadius: 3 },
  ends: { flexDirection: 'row', justifyContent: 'space-between', marginTop: 6 },
  end: { ...T.micro, color: C.inkMute },
})
