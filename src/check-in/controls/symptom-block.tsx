import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Text } from '@/ui/text'
import { C, T } from '@/ui/tokens'

/** The heading of a section. */
export function SectionLabel({ label }: { label: string }) {
  return (
    <View style={styles.section}>
      <View style={styles.bar} />
      <Text role="heading" aria-level={2} style={styles.sectionLabel}>
        {label}
      </Text>
    </View>
  )
}

interface SymptomBlockProps {
  title: string
  hint?: string
  /** A row inside a card of body signals, in place of a block of its own on the page. */
  bodySignalRow?: boolean
  /** Brings the title close to the numbers under it. */
  compactBodySignalHeader?: boolean
  children: ReactNode
}

/** One question of the check-in, with its answers below. */
export function SymptomBlock({
  title,
  hint,
  bodySignalRow = false,
  compactBodySignalHeader = false,
  children,
}: SymptomBlockProps) {
  return (
    <View style={bodySignalRow ? styles.cardRow : styles.block}>
      <View
        style={[
          styles.header,
          bodySignalRow && styles.cardRowHeader,
          compactBodySignalHeader && styles.compactHeader,
        ]}
      >
        <Text role="heading" aria-level={3} style={[styles.title, bodySignalRow && styles.strong]}>
          {title}
        </Text>
        {!!hint && <Text style={[styles.hint, bodySignalRow && styles.cardRowHint]}>{hint}</Text>}
      </View>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  section: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  bar: { width: 4, height: 18, borderRadius: 2, backgroundColor: C.sage },
  sectionLabel: { ...T.serifSectionTitle, flexShrink: 1, color: C.ink },
  block: { marginBottom: 22, paddingHorizontal: 20 },
  cardRow: { paddingVertical: 14 },
  header: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    columnGap: 7,
    marginBottom: 10,
  },
  cardRowHeader: { justifyContent: 'flex-start' },
  compactHeader: { marginBottom: 2 },
  title: { fontSize: 14, fontWeight: '500', color: C.ink },
  strong: { fontWeight: '600' },
  hint: { ...T.caption, color: C.inkMute },
  cardRowHint: { fontSize: 10.5, color: C.inkAffordance },
})
