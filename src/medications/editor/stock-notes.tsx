import { StyleSheet, View } from 'react-native'
import Svg, { Circle, Path } from 'react-native-svg'
import type { MedicationStockEstimate } from '@/medications/stock'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface StockEstimateBandProps {
  estimate: MedicationStockEstimate
  unit: string
  /** What one does with the medicine: 吃 or 用. */
  verb: string
}

/** How long the stock lasts, or why that can't be said. */
export function StockEstimateBand({ estimate, unit, verb }: StockEstimateBandProps) {
  const { canEstimate, daysLeft, lowStock, runoutDateLabel, perDayLabel } = estimate
  if (!canEstimate)
    return (
      <View style={styles.band}>
        <Text style={styles.text}>{explainMissing(estimate, verb)}</Text>
      </View>
    )
  return (
    <View style={[styles.band, lowStock && styles.low]}>
      <StockEstimateIcon lowStock={lowStock} />
      <View style={styles.words}>
        <Text style={[styles.main, lowStock && styles.lowText]}>
          按当前用量，预计还能{verb} <Text style={styles.days}>{daysLeft}</Text>
          {'\u00a0天'}
        </Text>
        <Text style={styles.text}>
          约 {runoutDateLabel} 用完 · 每天约 {perDayLabel} {unit}
        </Text>
      </View>
    </View>
  )
}

function explainMissing({ emptyReason }: MedicationStockEstimate, verb: string) {
  if (emptyReason === 'stock') return `填写剩余数量后，自动算出还能${verb}几天`
  if (emptyReason === 'course_complete') return '按当前结束日期，现有库存足够完成这段用药计划'
  return `设置好用量与频率后，自动算出还能${verb}几天`
}

function StockEstimateIcon({ lowStock }: { lowStock: boolean }) {
  return (
    <View style={styles.badge}>
      <Svg width={18} height={18} viewBox="0 0 18 18" fill="none">
        {lowStock ? (
          <Path
            d="M9 2.6 16 15H2L9 2.6ZM9 7.4v3.4M9 13v.1"
            stroke={C.coral}
            strokeWidth={1.6}
            strokeLinecap="round"
            strokeLinejoin="round"
          />
        ) : (
          <>
            <Circle cx={9} cy={9} r={6.6} stroke={C.sageDeep} strokeWidth={1.6} />
            <Path
              d="M9 5.4V9l2.4 1.6"
              stroke={C.sageDeep}
              strokeWidth={1.6}
              strokeLinecap="round"
            />
          </>
        )}
      </Svg>
    </View>
  )
}

/** When the reminder to buy more will come. */
export function RefillNote({ estimate }: { estimate: MedicationStockEstimate }) {
  return (
    <View style={styles.refill}>
      <Svg width={14} height={14} viewBox="0 0 14 14" fill="none">
        <Circle cx={7} cy={7} r={5.8} stroke={C.inkMute} strokeWidth={1.2} />
        <Path d="M7 6.4v3.4M7 4.2v.1" stroke={C.inkMute} strokeWidth={1.4} strokeLinecap="round" />
      </Svg>
      <Text style={[styles.text, styles.words]}>{describeRefill(estimate)}</Text>
    </View>
  )
}

function describeRefill({
  canEstimate,
  lowStock,
  buyDateLabel,
  emptyReason,
}: MedicationStockEstimate) {
  if (canEstimate) return lowStock ? '药量已不多，记得尽快补药' : `预计 ${buyDateLabel} 提醒你补药`
  return emptyReason === 'course_complete'
    ? '当前库存足够完成计划，不会生成补药提醒'
    : '填好剩余数量后，会算出提醒日期'
}

const styles = StyleSheet.create({
  band: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: L.space.md,
    margin: L.space.md,
    padding: L.space.md,
    borderRadius: L.radius.input,
    backgroundColor: C.sageSoft,
  },
  low: { backgroundColor: C.coralSoft },
  words: { flex: 1, gap: 2 },
  main: { ...T.body, color: C.sageDeep },
  lowText: { color: C.coral },
  days: T.numMd,
  text: { ...T.caption, lineHeight: 17, color: C.inkSoft },
  badge: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 34,
    height: 34,
    borderRadius: 17,
    backgroundColor: C.paper,
  },
  refill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: L.space.sm,
    paddingHorizontal: L.space.lg,
    paddingVertical: L.space.md,
  },
})
