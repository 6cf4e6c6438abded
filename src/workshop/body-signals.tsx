import { useLocalSearchParams } from 'expo-router'
import { useMemo } from 'react'
import { StyleSheet } from 'react-native'
import type { CustomBodySignal } from '@/body-signals/custom-signal-store'
import { BodySignalHeatmap } from '@/body-signals/heat/body-signal-heatmap'
import type { SignalDay } from '@/body-signals/heat/heat-signals'
import { defaultBodySignalFieldKeys, PRESET_BODY_SIGNALS } from '@/body-signals/preset-signals'
import type { BodySignalEntry } from '@/body-signals/signal-entries'
import type { SampleRow } from '@/dev-seed/sample-rows'
import { ownSignalRows, signalEntryRows } from '@/dev-seed/ten-years/body-signals'
import { checkInRows } from '@/dev-seed/ten-years/check-ins'
import { tellLifeCourse } from '@/dev-seed/ten-years/life-course'
import { addDays } from '@/store/calendar-days'
import { todayISO } from '@/store/ids-and-times'
import { ScrollView } from '@/ui/scroll-view'
import { C } from '@/ui/tokens'

type Amount = 'two-years' | 'one-day' | 'nothing'

/** Charts and heat cards with two years of an invented life: "?record=one-day", "?record=nothing". */
export default function BodySignals() {
  const { record = 'two-years' } = useLocalSearchParams<{ record?: Amount }>()
  const today = todayISO()
  const data = useMemo(() => makeRecord(record, today), [record, today])
  return (
    <ScrollView style={styles.page} contentContainerStyle={styles.content}>
      <BodySignalHeatmap today={today} {...data} />
    </ScrollView>
  )
}

function makeRecord(amount: Amount, today: string) {
  const life = tellLifeCourse(today)
  const choose = (rows: readonly SampleRow[]) => {
    if (amount === 'nothing') return []
    if (amount === 'one-day') return rows.slice(-1)
    return rows.filter(({ date }) => String(date) > addDays(today, -730))
  }
  const entries = choose(checkInRows(life)).map((row) => ({
    date: row.date,
    daily: { symptoms: JSON.parse(String(row.symptoms)) },
  }))
  const presetEntries = choose(signalEntryRows(life)).map((row) => {
    const value = JSON.parse(String(row.value_json))
    return { ...row, signalId: row.signal_id, kind: value.kind, value, createdAt: row.created_at }
  })
  const customSignals = ownSignalRows(life).map((row) => ({
    ...row,
    options: JSON.parse(String(row.options)),
    isActive: true,
  }))
  return {
    entries: entries.reverse() as SignalDay[],
    presetEntries: presetEntries as unknown as BodySignalEntry[],
    customSignals: (amount === 'two-years' ? customSignals : []) as unknown as CustomBodySignal[],
    presetPreferences: PRESET_BODY_SIGNALS.map((signal, sortOrder) => ({
      signal,
      isActive: amount === 'two-years' || signal.enabledByDefault,
      config: { fieldKeys: defaultBodySignalFieldKeys(signal), noteEnabled: false },
      sortOrder,
    })),
  }
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: C.cream },
  content: { alignSelf: 'center', width: '100%', maxWidth: 720, padding: 20 },
})
