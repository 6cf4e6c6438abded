import { Children, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { L } from '@/ui/tokens'

/** The doses of one medicine on one day, two beside each other. A last one alone keeps its half. */
export function DoseGrid({ children }: { children: ReactNode }) {
  const doses = Children.toArray(children)
  return (
    <View style={styles.grid}>
      {doses.map(
        (dose, place) =>
          place % 2 === 0 && (
            <View key={place} style={styles.pair}>
              <View style={styles.dose}>{dose}</View>
              <View style={styles.dose}>{doses[place + 1]}</View>
            </View>
          ),
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  grid: { gap: L.space.sm },
  pair: { flexDirection: 'row', gap: L.space.sm },
  dose: { flex: 1, maxWidth: L.responsive.doseMax },
})
