import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { C, L } from '@/ui/tokens'

/** The paper that a part of a report stands on: its head, or the table of its results. */
export function ReportCard({ children }: { children: ReactNode }) {
  return <View style={styles.card}>{children}</View>
}

const styles = StyleSheet.create({
  card: {
    overflow: 'hidden',
    borderWidth: 1,
    borderColor: C.lineSoft,
    borderRadius: L.radius.card,
    backgroundColor: C.paper,
  },
})
