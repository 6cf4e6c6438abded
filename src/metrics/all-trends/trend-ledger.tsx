import { StyleSheet, View } from 'react-native'
import { t, type TextKey } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface TrendLedgerProps {
  favorites: number
  custom: number
  lab: number
}

/** How many trends there are, whatever is searched for. */
export function TrendLedger({ favorites, custom, lab }: TrendLedgerProps) {
  const cells: [TextKey, number, string][] = [
    ['metricHome.favorite', favorites, C.amber],
    ['metricHome.customMetricsStat', custom, C.sage],
    ['metricHome.labTrendsStat', lab, C.sky],
  ]
  return (
    <View style={styles.ledger}>
      {cells.map(([label, count, colour], index) => (
        <View
          key={label}
          accessible
          role="img"
          aria-label={`${t<TextKey>(label)} ${count}`}
          style={[styles.cell, index > 0 && styles.ruled]}
        >
          <Text style={styles.count}>{count}</Text>
          <View style={styles.caption}>
            <View style={[styles.dot, { backgroundColor: colour }]} />
            <Text numberOfLines={1} style={styles.label}>
              {t<TextKey>(label)}
            </Text>
          </View>
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  ledger: {
    flexDirection: 'row',
    paddingVertical: L.space.md,
    borderRadius: L.radius.softCard,
    backgroundColor: C.paper,
  },
  cell: { flex: 1, alignItems: 'center', gap: 2 },
  ruled: { borderLeftWidth: 1, borderLeftColor: C.line },
  count: { ...T.numMd, color: C.ink },
  caption: { flexDirection: 'row', alignItems: 'center', gap: L.space.xs },
  dot: { width: 6, height: 6, borderRadius: 3 },
  label: { ...T.caption, color: C.inkSoft },
})
