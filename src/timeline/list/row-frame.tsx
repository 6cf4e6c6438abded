import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { formatDate, t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import { TouchSlop } from '@/ui/touch-slop'

interface RowFrameProps {
  /** Only on the first row of its day. */
  date: string | null
  /** Below the date, for days of other years whose heading may be far above. */
  year?: string | null
  isToday: boolean
  isLast: boolean
  mark: ReactNode
  children: ReactNode
}

/** A row of the timeline: its date, the line with a mark on it, and what happened. */
export const RowFrame = ({ date, year, isToday, isLast, mark, children }: RowFrameProps) => (
  <View style={styles.row}>
    <View style={styles.date}>
      {date !== null && <DateLabel date={date} year={year} isToday={isToday} />}
    </View>
    <View style={styles.spine}>
      <View style={[styles.line, isLast && styles.lineEnd]} />
      <View style={styles.mark}>{mark}</View>
    </View>
    <View style={styles.content}>{children}</View>
  </View>
)

interface DateLabelProps extends Pick<RowFrameProps, 'year' | 'isToday'> {
  date: string
}

const DateLabel = ({ date, year, isToday }: DateLabelProps) =>
  isToday ? (
    <>
      <Text style={styles.today}>{t('common.today')}</Text>
      <Text style={styles.todayMarker}>{t('timeline.todayMarker')}</Text>
    </>
  ) : (
    <>
      <Text style={styles.day}>{formatDate(date, { month: 'short', day: 'numeric' })}</Text>
      {year && <Text style={styles.yearBelow}>{t('timeline.year', { year })}</Text>}
    </>
  )

interface DotMarkProps {
  color?: string
  faint?: boolean
  onPress?: () => void
}

export function DotMark({ color = C.sage, faint = false, onPress }: DotMarkProps) {
  const glow = faint ? { opacity: 0.5 } : { boxShadow: `0 0 6px ${color}` }
  const dot = <View style={[styles.dot, { backgroundColor: color }, glow]} />
  if (!onPress) return dot
  return (
    <Pressable role="button" aria-label={t('timeline.expandDaily')} onPress={onPress}>
      <TouchSlop by={17} />
      {dot}
    </Pressable>
  )
}

export const YearDivider = ({ year }: { year: string }) => (
  <View style={styles.divider}>
    <View style={styles.hairline} />
    <Text style={styles.year}>{t('timeline.year', { year })}</Text>
    <View style={styles.hairline} />
  </View>
)

/** The middle of the first line of whatever stands beside it. */
const MARK_CENTRE = 22
const MARK_BOX = 20

const styles = StyleSheet.create({
  row: { flexDirection: 'row', paddingRight: 20 },
  date: { width: 86, paddingTop: MARK_CENTRE - 10, alignItems: 'flex-end' },
  today: { ...T.cardTitle, lineHeight: 20, color: C.sage },
  todayMarker: { ...T.serifItalic, fontSize: 11, color: C.inkMute },
  day: { ...T.bodySm, lineHeight: 20, color: C.inkSoft },
  yearBelow: { ...T.micro, color: C.inkMute },
  spine: { width: 32, alignItems: 'center' },
  line: { position: 'absolute', top: 0, bottom: 0, width: 2, backgroundColor: C.lineSoft },
  lineEnd: { bottom: '50%' },
  mark: {
    alignItems: 'center',
    justifyContent: 'center',
    width: MARK_BOX,
    height: MARK_BOX,
    marginTop: MARK_CENTRE - MARK_BOX / 2,
    borderRadius: MARK_BOX / 2,
    backgroundColor: C.cream,
  },
  dot: { width: 11, height: 11, borderRadius: 6 },
  content: { flex: 1, paddingBottom: L.space.md },
  divider: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: L.space.md,
    paddingVertical: L.space.md,
    paddingHorizontal: 20,
  },
  hairline: { flex: 1, height: 1, backgroundColor: C.line },
  year: { ...T.label, color: C.inkMute },
})
