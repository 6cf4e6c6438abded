import { Pressable, StyleSheet, View } from 'react-native'
import { TrendMark } from '@/review/destinations/trend-mark'
import { t } from '@/ui/locale'
import { RowArrow } from '@/ui/row-arrow'
import { joinSpoken } from '@/ui/spoken'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface DestinationRowProps {
  /** Of the trend. */
  name: string
  hint?: string
  disabled?: boolean
  onPress: () => void
}

/** In the editor of a result: the trend that it is on, and the way to choose another. */
export function DestinationRow({ name, hint, disabled = false, onPress }: DestinationRowProps) {
  return (
    <Pressable
      role="button"
      aria-label={t('reportDetail.trendAssignment')}
      aria-valuetext={joinSpoken(name, hint)}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <TrendMark color={C.sageDeep} />
      <View style={styles.words}>
        <Text style={styles.eyebrow}>{t('reportDetail.trendAssignment')}</Text>
        <Text numberOfLines={2} style={styles.name}>
          {name}
        </Text>
        {hint && <Text style={styles.hint}>{hint}</Text>}
      </View>
      {!disabled && <RowArrow color={C.inkAffordance} />}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: L.space.md,
    minHeight: 56,
    paddingHorizontal: L.space.lg,
    paddingVertical: L.space.md,
    borderRadius: L.radius.input,
    backgroundColor: C.sageSoft,
  },
  pressed: { backgroundColor: C.sageMist },
  words: { flex: 1, gap: 2 },
  eyebrow: { ...T.labelCjk, color: C.inkSoft },
  name: { ...T.rowTitle, color: C.sageDeep },
  hint: { ...T.compactBody, color: C.inkSoft },
})
