import { Fragment, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import Svg, { Circle, Line, Text as SvgText } from 'react-native-svg'
import {
  AXIS_NUMBER,
  ChartNote,
  EmptyChart,
  entryWhen,
  formatCalendarDate,
  formatLedgerDate,
  LedgerCells,
  Legend,
  LegendRow,
  NoteStrong,
  ReadOut,
  VALUE_LABEL,
} from '@/body-signals/charts/chart-pieces'
import { numericValuesByDate, trailingBodySignalDates } from '@/body-signals/date-buckets'
import type { BodySignalEntry } from '@/body-signals/signal-entries'
import { useLargeType } from '@/ui/large-type'
import { t } from '@/ui/locale'
import { joinSpoken } from '@/ui/spoken'
import { Text } from '@/ui/text'
import { C, T } from '@/ui/tokens'

const DAYS = 14
const HEIGHT = 126
const PLOT = { left: 30, top: 12, height: 86 }
const REFERENCE = { high: 140, low: 90 }

interface BloodPressureTrendProps {
  /** Of the blood pressure only, by date. */
  entries: readonly BodySignalEntry[]
  width: number
  today: string
}

interface Reading {
  date: string
  high: number
  low: number
}

/** Two weeks of blood pressure: each day a bar between its two values. */
export function BloodPressureTrend({ entries, width, today }: BloodPressureTrendProps) {
  const [selectedDate, select] = useState<string | null>(null)
  const isLarge = useLargeType()
  const dates = trailingBodySignalDates(today, DAYS)
  const pulses = numericValuesByDate(entries, 'pulse')
  const readings = listReadings(entries, dates)
  const selected = readings.find(({ date }) => date === selectedDate) ?? readings.at(-1)
  const entry = entries.findLast(
    ({ date, value }) => date === selected?.date && value.kind === 'numeric',
  )
  if (!selected || !entry) return <EmptyChart />

  const values = readings.flatMap(({ high, low }) => [high, low])
  const bottom = Math.min(55, Math.floor(Math.min(...values) - 5))
  const top = Math.max(150, Math.ceil(Math.max(...values) + 5))
  const yOf = (value: number) => PLOT.top + ((top - value) / (top - bottom)) * PLOT.height
  const slot = (width - PLOT.left) / DAYS
  const xOf = (date: string) => PLOT.left + (dates.indexOf(date) + 0.5) * slot
  const peak = readings.reduce((highest, next) => (next.high > highest.high ? next : highest))
  const pulse = pulses.get(selected.date)
  const peakNote = (
    <Text style={[styles.peak, isLarge && styles.below]}>
      {t('timeline.bloodPressurePeak', {
        date: formatCalendarDate(peak.date),
        high: peak.high,
        low: peak.low,
      })}
    </Text>
  )
  return (
    <View>
      <ReadOut
        value={`${selected.high} / ${selected.low}`}
        unit="mmHg"
        chip={pulse !== undefined && t('timeline.pulseValue', { value: pulse })}
        when={entryWhen(entry, today)}
      />
      <View>
        <Svg width={width} height={HEIGHT} aria-hidden>
          {[REFERENCE.high, REFERENCE.low].map((value) => (
            <Line
              key={value}
              x1={PLOT.left}
              x2={width}
              y1={yOf(value)}
              y2={yOf(value)}
              stroke={C.inkGhost}
              strokeDasharray="3 3"
            />
          ))}
          {[140, 120, 90, 60].map((value) => (
            <SvgText key={value} x={24} y={yOf(value) + 3} {...AXIS_NUMBER}>
              {value}
            </SvgText>
          ))}
          {readings.map((reading) => (
            <ReadingBar
              key={reading.date}
              x={xOf(reading.date)}
              highY={yOf(reading.high)}
              lowY={yOf(reading.low)}
              isAbove={reading.high > REFERENCE.high || reading.low > REFERENCE.low}
              isSelected={reading === selected}
            />
          ))}
          <SvgText
            x={xOf(selected.date) - 7}
            y={yOf(selected.high) - 7}
            {...VALUE_LABEL}
            textAnchor="end"
          >
            {selected.high}
          </SvgText>
          <SvgText
            x={xOf(selected.date) - 7}
            y={yOf(selected.low) + 13}
            {...VALUE_LABEL}
            textAnchor="end"
          >
            {selected.low}
          </SvgText>
        </Svg>
        {readings.map(({ date, high, low }) => (
          <Pressable
            key={date}
            role="button"
            aria-label={`${formatCalendarDate(date)} ${high}/${low} mmHg`}
            aria-selected={date === selected.date}
            onPress={() => select(date)}
            style={[styles.day, { left: xOf(date) - slot / 2, width: slot }]}
          />
        ))}
      </View>
      <View style={[styles.span, isLarge && styles.wrapped]}>
        <Text style={styles.end}>{formatCalendarDate(dates[0]!)}</Text>
        {!isLarge && peakNote}
        <Text style={styles.end}>{t('common.today')}</Text>
        {isLarge && peakNote}
      </View>
      <View
        accessible
        role="img"
        aria-label={speakPulses(dates, pulses)}
        style={[styles.ledger, styles.pulses]}
      >
        <Text style={styles.caption}>{t('timeline.pulse')}</Text>
        <LedgerCells
          values={dates.map((date) => String(pulses.get(date) ?? '·'))}
          width={width - PLOT.left}
        />
      </View>
      <View aria-hidden style={styles.ledger}>
        <View style={styles.caption} />
        <LedgerCells
          values={dates.map((date, day) => formatLedgerDate(date, dates[day - 1], today))}
          width={width - PLOT.left}
        />
      </View>
      <LegendRow>
        <Legend color={C.skyText} label={t('timeline.systolic')} />
        <Legend color={C.sageMid} label={t('timeline.diastolic')} />
        <Legend color={C.amber} label={t('timeline.aboveReference')} />
        <Legend color={C.inkGhost} label={t('timeline.bloodPressureReference')} square />
      </LegendRow>
      <ChartNote>
        {t('timeline.bloodPressureNoteLead')}
        <NoteStrong>{t('timeline.bloodPressureNoteSystolic')}</NoteStrong>
        {t('timeline.bloodPressureNoteMiddle')}
        <NoteStrong>{t('timeline.bloodPressureNoteDiastolic')}</NoteStrong>
        {t('timeline.bloodPressureNoteTail')}
      </ChartNote>
    </View>
  )
}

function listReadings(entries: readonly BodySignalEntry[], dates: readonly string[]): Reading[] {
  const highs = numericValuesByDate(entries, 'systolic')
  const lows = numericValuesByDate(entries, 'diastolic')
  return dates.flatMap((date) => {
    const [high, low] = [highs.get(date), lows.get(date)]
    return high === undefined || low === undefined ? [] : [{ date, high, low }]
  })
}

/** Each with its day, which stands in a row of its own. */
function speakPulses(dates: readonly string[], pulses: ReadonlyMap<string, number>) {
  const known = dates.filter((date) => pulses.has(date))
  const texts = known.map((date) => `${formatCalendarDate(date)} ${pulses.get(date)}`)
  return joinSpoken(t('timeline.pulse'), ...texts)
}

interface ReadingBarProps {
  x: number
  highY: number
  lowY: number
  isAbove: boolean
  isSelected: boolean
}

function ReadingBar({ x, highY, lowY, isAbove, isSelected }: ReadingBarProps) {
  const dot = {
    cx: x,
    r: isSelected ? 4 : 3.2,
    ...(isSelected && { stroke: C.paper, strokeWidth: 1.5 }),
  }
  return (
    <Fragment>
      <Line
        x1={x}
        x2={x}
        y1={highY}
        y2={lowY}
        stroke={isAbove ? C.chartDumbbellHi : C.chartDumbbell}
        strokeWidth={isSelected ? 3 : 2.4}
        strokeLinecap="round"
      />
      <Circle {...dot} cy={highY} fill={isAbove ? C.amber : C.skyText} />
      <Circle {...dot} cy={lowY} fill={isAbove ? C.amber : C.sageMid} />
    </Fragment>
  )
}

const styles = StyleSheet.create({
  day: { position: 'absolute', top: PLOT.top, height: PLOT.height },
  span: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
    marginLeft: PLOT.left,
  },
  wrapped: { flexWrap: 'wrap' },
  end: { ...T.micro, flexShrink: 0, color: C.inkMute },
  peak: { ...T.micro, flexShrink: 1, textAlign: 'center', color: C.inkSoft },
  below: { flexBasis: '100%' },
  ledger: { flexDirection: 'row', alignItems: 'center', minHeight: 22 },
  pulses: { marginTop: 8, borderTopWidth: StyleSheet.hairlineWidth, borderColor: C.line },
  caption: { ...T.micro, width: PLOT.left, color: C.inkMute },
})
