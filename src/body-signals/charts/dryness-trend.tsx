import { Fragment } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Line, Rect, Text as SvgText } from 'react-native-svg'
import {
  AXIS_NUMBER,
  CHART_GRID_COLOR,
  ChartNote,
  EmptyChart,
  Legend,
  LegendRow,
  NoteStrong,
} from '@/body-signals/charts/chart-pieces'
import { fieldName, Lane, LaneEnds } from '@/body-signals/charts/lane'
import type { TrendScope } from '@/body-signals/charts/scope-control'
import {
  type MonthBucket,
  monthlyMultiCounts,
  multiPresenceByDate,
  rollingMonthBuckets,
  trailingBodySignalDates,
} from '@/body-signals/date-buckets'
import type { BodySignalField } from '@/body-signals/preset-signals'
import type { BodySignalEntry } from '@/body-signals/signal-entries'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, T } from '@/ui/tokens'

const FIELD_COLORS = [C.sage, C.sky, C.amber]
const HEIGHT = 104
const PLOT = { left: 26, right: 6, top: 12, height: 68 }

interface DrynessYearChartProps {
  /** Of the dryness only, by date. */
  entries: readonly BodySignalEntry[]
  fields: readonly BodySignalField[]
  today: string
  width: number
}

/** Where it was dry: a cell for each day, or how many days of each month. */
export function DrynessTrend({ scope, ...chart }: DrynessYearChartProps & { scope: TrendScope }) {
  const { entries, fields, today } = chart
  if (entries.length === 0) return <EmptyChart />
  if (scope === 'year') return <DrynessYearChart {...chart} />
  const count = scope === 'days14' ? 14 : 30
  const dates = trailingBodySignalDates(today, count)
  // The usual words speak of three places; the person may have chosen fewer.
  const noteLead =
    fields.length === 3 ? 'timeline.drynessDaysNoteLead' : 'timeline.drynessDaysNoteLeadOfSome'
  return (
    <View>
      <View style={styles.lanes}>
        {fields.map((field) => {
          const presence = multiPresenceByDate(entries, field.key)
          const days = dates.filter((date) => presence.get(date)).length
          return (
            <Lane
              key={field.key}
              name={fieldName('dryness', field)}
              total={String(days)}
              totalUnit={`/${count} 天`}
            >
              {dates.map((date) => (
                <View
                  key={date}
                  style={[
                    styles.day,
                    scope === 'month' && styles.dayOfMonth,
                    presence.get(date) && styles.dryDay,
                  ]}
                />
              ))}
            </Lane>
          )
        })}
      </View>
      <LaneEnds start={t('timeline.daysAgoShort', { count })} end={t('common.today')} />
      <LegendRow>
        <Legend color={C.chartPresence} label={t('timeline.drynessPresent')} />
        <Legend color={C.chartEmpty} label={t('timeline.drynessAbsent')} />
      </LegendRow>
      <ChartNote>
        {t(noteLead, { count })}
        <NoteStrong>{t('timeline.drynessDaysNoteStrong')}</NoteStrong>
        {t('timeline.drynessDaysNoteTail')}
      </ChartNote>
    </View>
  )
}

function DrynessYearChart({ entries, fields, today, width }: DrynessYearChartProps) {
  const months = rollingMonthBuckets(today)
  const counts = fields.map(({ key }) => monthlyMultiCounts(entries, key, months))
  const right = width - PLOT.right
  const slot = (right - PLOT.left) / months.length
  const barWidth = Math.min(7, (slot - 6) / 3)
  const groupWidth = fields.length * barWidth + (fields.length - 1) * 1.6
  const yOf = (days: number) => PLOT.top + ((30 - days) / 30) * PLOT.height
  return (
    <View>
      <Svg width={width} height={HEIGHT} aria-hidden style={styles.year}>
        {[30, 15, 0].map((days) => (
          <Fragment key={days}>
            <Line
              x1={PLOT.left}
              x2={right}
              y1={yOf(days)}
              y2={yOf(days)}
              stroke={CHART_GRID_COLOR}
            />
            <SvgText x={21} y={yOf(days) + 3} {...AXIS_NUMBER} fontSize={9}>
              {days}
            </SvgText>
          </Fragment>
        ))}
        {months.map((month, position) => {
          const centre = PLOT.left + (position + 0.5) * slot
          return (
            <Fragment key={month.key}>
              {counts.map((byMonth, field) => (
                <Rect
                  key={field}
                  x={centre - groupWidth / 2 + field * (barWidth + 1.6)}
                  y={yOf(byMonth[position]!)}
                  width={barWidth}
                  height={yOf(0) - yOf(byMonth[position]!)}
                  rx={2}
                  fill={FIELD_COLORS[field % FIELD_COLORS.length]}
                />
              ))}
              <SvgText
                x={centre}
                y={94}
                {...AXIS_NUMBER}
                fontSize={9}
                fill={position === months.length - 1 ? C.ink : C.inkMute}
                textAnchor="middle"
              >
                {month.label}
              </SvgText>
            </Fragment>
          )
        })}
      </Svg>
      <View style={styles.foot}>
        <Text style={styles.footText}>{t('timeline.daysPerMonth')}</Text>
        <Text style={styles.footText}>
          {t('timeline.rollingMonths', { count: months.length, range: formatMonthRange(months) })}
        </Text>
      </View>
      <LegendRow>
        {fields.map((field, position) => (
          <Legend
            key={field.key}
            color={FIELD_COLORS[position % FIELD_COLORS.length]!}
            label={fieldName('dryness', field)}
          />
        ))}
      </LegendRow>
      <ChartNote>
        {t('timeline.drynessYearNoteLead')}
        <NoteStrong>{t('timeline.drynessYearNoteStrong')}</NoteStrong>
        {t('timeline.drynessYearNoteTail')}
      </ChartNote>
    </View>
  )
}

/** "2025.4 – 2026.3" */
function formatMonthRange(months: readonly MonthBucket[]) {
  return [months[0]!, months.at(-1)!]
    .map(({ key, label }) => `${Number(key.slice(0, 4))}.${label}`)
    .join(' – ')
}

const styles = StyleSheet.create({
  lanes: { gap: 5, marginTop: 12 },
  day: { flex: 1, height: 17, borderRadius: 4, backgroundColor: C.chartEmpty },
  dayOfMonth: { height: 13, marginHorizontal: -1 },
  dryDay: { backgroundColor: C.chartPresence },
  year: { marginTop: 8 },
  foot: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    columnGap: 8,
  },
  footText: { ...T.micro, color: C.inkMute },
})
