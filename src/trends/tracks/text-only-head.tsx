import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { formatShortDate, historyPointLabel, pointOrigin } from '@/trends/point-texts'
import { LinkButton } from '@/trends/tracks/link-button'
import { OverviewHeader } from '@/trends/tracks/overview-header'
import type { TrendPoint } from '@/trends/trend-records'
import { Text } from '@/ui/text'
import { C, T } from '@/ui/tokens'

interface TextOnlyHeadProps {
  title: string | null
  description?: string
  latest: TrendPoint
  recordCount: number
  accessory: ReactNode
  onOpenReport: (id: string) => void
  onOpenList: () => void
}

/** The newest words of a trend that has nothing else. */
export function TextOnlyHead({
  title,
  description,
  latest,
  recordCount,
  accessory,
  onOpenReport,
  onOpenList,
}: TextOnlyHeadProps) {
  const { observedAt, reportId } = latest
  return (
    <>
      <OverviewHeader
        title={title}
        description={description}
        subtitle={`仅文字 · ${recordCount} 次记录 · 无参考范围`}
      >
        {accessory}
        <Text numberOfLines={2} style={styles.origin}>
          {[formatShortDate(observedAt), pointOrigin(latest)].filter(Boolean).join(' · ')}
        </Text>
      </OverviewHeader>
      <Text style={styles.quotation}>{historyPointLabel(latest)}</Text>
      <View style={styles.actions}>
        {reportId && (
          <LinkButton
            label="查看原始报告"
            spoken="查看最新一次原始报告"
            onPress={() => onOpenReport(reportId)}
          />
        )}
        {recordCount > 1 && (
          <LinkButton
            label={`全部 ${recordCount} 次记录`}
            spoken={`查看全部${recordCount}次文字记录`}
            onPress={onOpenList}
          />
        )}
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  origin: {
    ...T.caption,
    maxWidth: '42%',
    fontVariant: ['tabular-nums'],
    textAlign: 'right',
    color: C.inkSoft,
  },
  quotation: {
    ...T.cardTitle,
    lineHeight: 25,
    paddingLeft: 12,
    borderLeftWidth: 2,
    borderColor: C.sageMid,
    color: C.ink,
  },
  actions: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 24 },
})
