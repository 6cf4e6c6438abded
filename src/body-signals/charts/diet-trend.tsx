import { StyleSheet, View } from 'react-native'
import {
  ChartNote,
  EmptyChart,
  Legend,
  LegendRow,
  NoteStrong,
} from '@/body-signals/charts/chart-pieces'
import { fieldName, Lane, LaneEnds } from '@/body-signals/charts/lane'
import type { TrendScope } from '@/body-signals/charts/scope-control'
import {
  monthlyRecordedAverages,
  numericValuesByDate,
  recordedAverage,
  rollingMonthBuckets,
  trailingBodySignalDates,
} from '@/body-signals/date-buckets'
import type { BodySignalField } from '@/body-signals/preset-signals'
import type { BodySignalEntry } from '@/body-signals/signal-entries'
import { t } from '@/ui/locale'
import { C } from '@/ui/tokens'

const FIELD_COLORS = [C.sky, C.coral, C.amber]
/** The grams that fill a bar. */
const FULL_GRAMS: Readonly<Record<string, number>> = { oil: 60, salt: 12, sugar: 50 }

interface DietTrendProps {
  /** Of the diet only, by date. */
  entries: readonly BodySignalEntry[]
  fields: readonly BodySignalField[]
  today: string
  scope: TrendScope
}

/** Oil, salt and sugar: a bar for each day, or for the average day of each month. */
export function DietTrend({ entries, fields, today, scope }: DietTrendProps) {
  if (entries.length === 0) return <EmptyChart />
  const isYear = scope === 'year'
  const count = scope === 'month' ? 30 : 14
  return (
    <View>
      <View style={styles.lanes}>
        {fields.map((field, position) => {
          const { bars, average } = readBars(entries, field.key, today, isYear ? null : count)
          return (
            <Lane
              key={field.key}
              name={fieldName('diet', field)}
              total={average === null ? '—' : String(Math.round(average))}
              totalUnit={average === null ? undefined : ' g'}
              alignItems="flex-end"
            >
              {bars.map((grams, day) => (
                <View key={day} style={[styles.track, scope === 'month' && styles.trackOfMonth]}>
                  <View
                    style={[
                      styles.bar,
                      typeof grams === 'number' && {
                        height: `${fillPercent(grams, FULL_GRAMS[field.key]!)}%`,
                        backgroundColor: FIELD_COLORS[position],
                      },
                    ]}
                  />
                </View>
              ))}
            </Lane>
          )
        })}
      </View>
      <LaneEnds
        start={isYear ? t('timeline.months12Ago') : t('timeline.daysAgoShort', { count })}
        end={t(isYear ? 'timeline.thisMonth' : 'common.today')}
      />
      <LegendRow>
        {fields.map((field, position) => (
          <Legend
            key={field.key}
            color={FIELD_COLORS[position]!}
            label={t('timeline.dietFullScale', {
              name: fieldName('diet', field),
              value: FULL_GRAMS[field.key]!,
            })}
          />
        ))}
      </LegendRow>
      <ChartNote>
        {t(isYear ? 'timeline.dietYearNoteLead' : 'timeline.dietDaysNoteLead')}
        <NoteStrong>
          {t(isYear ? 'timeline.dietYearNoteStrong' : 'timeline.dietDaysNoteStrong')}
        </NoteStrong>
        {t('timeline.dietNoteTail')}
      </ChartNote>
    </View>
  )
}

/** A bar for each of the last days or, without a number of them, for each of twelve months. */
function readBars(
  entries: readonly BodySignalEntry[],
  fieldKey: string,
  today: string,
  days: number | null,
) {
  const byDate = numericValuesByDate(entries, fieldKey)
  if (days !== null) {
    const bars = trailingBodySignalDates(today, days).map((date) => byDate.get(date))
    return { bars, average: recordedAverage(bars) }
  }
  const months = rollingMonthBuckets(today)
  const inYear = [...byDate].filter(
    ([date]) => date >= months[0]!.start && date <= months.at(-1)!.end,
  )
  return {
    bars: monthlyRecordedAverages(entries, fieldKey, months),
    average: recordedAverage(inYear.map(([, grams]) => grams)),
  }
}

/** Whatever was recorded shows, also a zero. */
const fillPercent = (grams: number, fullGrams: number) =>
  Math.min(100, Math.max(9, (grams / fullGrams) * 100))

const styles = StyleSheet.create({
  lanes: { gap: 10, marginTop: 12 },
  track: { flex: 1, justifyContent: 'flex-end', height: 30 },
  trackOfMonth: { height: 26, marginHorizontal: -1 },
  bar: { height: 3, minHeight: 3, borderRadius: 3, backgroundColor: C.chartEmpty },
})
