import { useCallback, useMemo, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { PresetBodySignalTrends } from '@/body-signals/charts/preset-body-signal-trends'
import type { CustomBodySignal } from '@/body-signals/custom-signal-store'
import { BodySignalCard, type HeatMode } from '@/body-signals/heat/body-signal-card'
import { buildVisibleBodySignals, type SignalDay } from '@/body-signals/heat/heat-signals'
import type { BodySignalEntry } from '@/body-signals/signal-entries'
import type { BodySignalPreference } from '@/body-signals/signal-preferences'
import {
  type CalendarMonth,
  monthBeside,
  readCalendarDay,
  writeCalendarDay,
} from '@/store/calendar-month'
import { getContainerLayout } from '@/ui/adaptive-layout'
import { BottomSheet } from '@/ui/bottom-sheet'
import { t } from '@/ui/locale'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'
import { configureSoftLayoutTransition } from '@/ui/soft-layout-transition'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface BodySignalHeatmapProps {
  /** The whole timeline, newest day first. */
  entries: readonly SignalDay[]
  today: string
  customSignals: readonly CustomBodySignal[]
  presetPreferences: readonly BodySignalPreference[]
  presetEntries: readonly BodySignalEntry[]
}

/** How every signal has been: charts of what is measured, and a card of coloured days for the others. */
export function BodySignalHeatmap({
  entries,
  today,
  customSignals,
  presetPreferences,
  presetEntries,
}: BodySignalHeatmapProps) {
  const reduceMotion = useReduceMotionEnabled()
  const { fontScale } = useWindowDimensions()
  const [areaWidth, setAreaWidth] = useState(0)
  const [selected, setSelected] = useState<string | null>(null)
  const [isOpen, setOpen] = useState(false)
  const [modes, setModes] = useState<Readonly<Record<string, HeatMode>>>({})
  const [month, setMonth] = useState<CalendarMonth>(() => readCalendarDay(today)!)
  const signals = useMemo(
    () => buildVisibleBodySignals({ entries, customSignals, presetPreferences, presetEntries }),
    [entries, customSignals, presetPreferences, presetEntries],
  )

  const open = useCallback((id: string) => {
    setSelected(id)
    setOpen(true)
  }, [])
  const close = useCallback(() => setOpen(false), [])
  const changeMode = useCallback(
    (id: string, mode: HeatMode) => setModes((now) => ({ ...now, [id]: mode })),
    [],
  )
  const canShowNext = firstOf(month) < firstOf(readCalendarDay(today)!)
  function stepMonth(step: 1 | -1) {
    configureSoftLayoutTransition(reduceMotion)
    setMonth(monthBeside(month, step))
  }

  const cardWidth = areaWidth > 0 ? getContainerLayout(areaWidth, fontScale).cardWidth : '100%'
  // Closing, the sheet still shows what it showed.
  const shown = signals.find(({ id }) => id === selected)
  return (
    <View>
      <Text style={styles.intro}>{t('timeline.signalIntro')}</Text>
      <PresetBodySignalTrends
        entries={presetEntries}
        preferences={presetPreferences}
        today={today}
      />
      <View
        onLayout={({ nativeEvent }) => setAreaWidth(nativeEvent.layout.width)}
        style={styles.cards}
      >
        {signals.map((signal) => (
          <View key={signal.id} style={{ width: cardWidth }}>
            <BodySignalCard signal={signal} today={today} onToggle={open} />
          </View>
        ))}
      </View>
      <BottomSheet
        visible={isOpen && shown !== undefined}
        scrollable
        sheetStyle={styles.sheet}
        onClose={close}
      >
        {shown && (
          <BodySignalCard
            signal={shown}
            today={today}
            onToggle={close}
            details={{
              mode: modes[shown.id] ?? 'calendar',
              month,
              canShowNext,
              onMode: changeMode,
              onPrevious: () => stepMonth(-1),
              onNext: () => stepMonth(1),
            }}
          />
        )}
      </BottomSheet>
    </View>
  )
}

const firstOf = (month: CalendarMonth) => writeCalendarDay({ ...month, day: 1 })

const styles = StyleSheet.create({
  intro: { ...T.bodySm, marginBottom: 14, lineHeight: 19, color: C.inkSoft },
  cards: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    gap: L.responsive.gap,
  },
  sheet: { backgroundColor: C.paper },
})
