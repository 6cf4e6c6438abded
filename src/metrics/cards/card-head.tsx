import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { ResultValueText } from '@/metrics/cards/result-value-text'
import { useLargeType } from '@/ui/large-type'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface CardHeadProps {
  title?: string | null
  /** Under the title. */
  detail?: string
  value: string
  valueColor: string
  unit: string
  children?: ReactNode
}

/** What a card is about, beside its latest result. */
export function CardHead({ title, detail, value, valueColor, unit, children }: CardHeadProps) {
  const isLarge = useLargeType()
  return (
    <View style={[styles.head, isLarge && styles.stacked]}>
      <View style={[styles.about, isLarge && styles.ownLine]}>
        {title && (
          <Text role="heading" style={styles.title}>
            {title}
          </Text>
        )}
        {detail ? <Text style={styles.detail}>{detail}</Text> : null}
      </View>
      <View style={styles.result}>
        <ResultValueText value={value} color={valueColor} />
        {unit !== '' && <Text style={styles.detail}>{unit}</Text>}
        {children}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', justifyContent: 'space-between', gap: L.space.md },
  stacked: { flexWrap: 'wrap', justifyContent: 'flex-end' },
  about: { flex: 1, gap: L.space.xxs },
  ownLine: { flexBasis: '85%' },
  title: { ...T.cardTitle, color: C.ink },
  detail: { ...T.caption, lineHeight: 18, color: C.inkSoft },
  result: { alignItems: 'flex-end', gap: L.space.xxs, maxWidth: '65%' },
})
