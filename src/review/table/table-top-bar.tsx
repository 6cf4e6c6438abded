import { StyleSheet, View } from 'react-native'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface TableTopBarProps {
  total: number
  /** Results that nobody has checked yet. */
  unconfirmed: number
  showTrendExplanation?: boolean
}

/** The head of a report's results. */
export function TableTopBar({
  total,
  unconfirmed,
  showTrendExplanation = false,
}: TableTopBarProps) {
  return (
    <>
      <View style={styles.bar}>
        <Text role="heading" style={styles.title}>
          {t('reportDetail.tests')}
        </Text>
        <Text style={styles.count}>
          {unconfirmed > 0
            ? t('reportDetail.pendingCheck', { count: unconfirmed })
            : t('reportDetail.itemCount', { count: total })}
        </Text>
      </View>
      {showTrendExplanation && (
        <Text style={styles.explanation}>{t('reportDetail.trendExplainBanner')}</Text>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignContent: 'center',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: L.space.md,
    minHeight: 48,
    paddingHorizontal: L.space.lg,
  },
  title: { ...T.cardTitle, color: C.ink },
  count: { ...T.caption, color: C.inkSoft },
  explanation: {
    ...T.caption,
    lineHeight: 18,
    paddingHorizontal: L.space.lg,
    paddingVertical: L.space.sm,
    backgroundColor: C.paperWarm,
    color: C.amberText,
  },
})
