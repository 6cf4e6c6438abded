import { type ReactNode, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { normalizeBodyWeightUnit } from '@/body-signals/body-weight'
import { BloodPressureTrend } from '@/body-signals/charts/blood-pressure-trend'
import { DietTrend } from '@/body-signals/charts/diet-trend'
import { DrynessTrend } from '@/body-signals/charts/dryness-trend'
import { ScopeControl, type TrendScope } from '@/body-signals/charts/scope-control'
import { WeightTrend } from '@/body-signals/charts/weight-trend'
import { entriesForSignal } from '@/body-signals/date-buckets'
import { PRESET_BODY_SIGNAL_BY_ID } from '@/body-signals/preset-signals'
import type { BodySignalEntry } from '@/body-signals/signal-entries'
import type { BodySignalPreference } from '@/body-signals/signal-preferences'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, T } from '@/ui/tokens'

interface PresetBodySignalTrendsProps {
  entries: readonly BodySignalEntry[]
  preferences: readonly BodySignalPreference[]
  today: string
}

/** What is measured or counted day by day. Nothing at all where none of it is in use. */
export function PresetBodySignalTrends({
  entries,
  preferences,
  today,
}: PresetBodySignalTrendsProps) {
  const [drynessScope, setDrynessScope] = useState<TrendScope>('days14')
  const [dietScope, setDietScope] = useState<TrendScope>('days14')
  const { bloodPressure, weight, dryness, diet } = useMemo(() => {
    const read = (presetId: string) => readPreset(presetId, entries, preferences)
    return {
      bloodPressure: read('blood_pressure'),
      weight: read('weight'),
      dryness: read('dryness'),
      diet: read('diet'),
    }
  }, [entries, preferences])
  if (![bloodPressure, weight, dryness, diet].some(({ isShown }) => isShown)) return null
  return (
    <View style={styles.stack}>
      {bloodPressure.isShown && (
        <TrendCard title={t('timeline.bloodPressure')} range={t('timeline.range14Days')}>
          {(width) => (
            <BloodPressureTrend entries={bloodPressure.entries} width={width} today={today} />
          )}
        </TrendCard>
      )}
      {weight.isShown && (
        <TrendCard title={t('timeline.weight')} range={t('timeline.range30Days')}>
          {(width) => (
            <WeightTrend entries={weight.entries} width={width} today={today} unit={weight.unit} />
          )}
        </TrendCard>
      )}
      {dryness.isShown && (
        <TrendCard
          title={t('timeline.dryness')}
          action={<ScopeControl value={drynessScope} onChange={setDrynessScope} />}
        >
          {(width) => (
            <DrynessTrend
              entries={dryness.entries}
              fields={dryness.fields}
              today={today}
              scope={drynessScope}
              width={width}
            />
          )}
        </TrendCard>
      )}
      {diet.isShown && (
        <TrendCard
          title={t('timeline.diet')}
          action={<ScopeControl value={dietScope} onChange={setDietScope} />}
        >
          {() => (
            <DietTrend
              entries={diet.entries}
              fields={diet.fields}
              today={today}
              scope={dietScope}
            />
          )}
        </TrendCard>
      )}
    </View>
  )
}

function readPreset(
  presetId: string,
  allEntries: readonly BodySignalEntry[],
  preferences: readonly BodySignalPreference[],
) {
  const preference = preferences.find(({ signal }) => signal.id === presetId)
  const entries = entriesForSignal(allEntries, presetId)
  const fields = PRESET_BODY_SIGNAL_BY_ID.get(presetId)?.fields ?? []
  return {
    entries,
    isShown: preference?.isActive === true || entries.length > 0,
    fields: fields.filter(({ key }) => preference?.config.fieldKeys.includes(key)),
    unit: normalizeBodyWeightUnit(preference?.config.weightUnit),
  }
}

interface TrendCardProps {
  title: string
  range?: string
  action?: ReactNode
  /** Given the width that it may take, once that is known. */
  children: (width: number) => ReactNode
}

function TrendCard({ title, range, action, children }: TrendCardProps) {
  const [width, setWidth] = useState(0)
  return (
    <View
      onLayout={({ nativeEvent }) => setWidth(Math.round(nativeEvent.layout.width))}
      style={styles.card}
    >
      <View style={styles.head}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        {range && <Text style={styles.range}>{range}</Text>}
        {action && <View style={styles.action}>{action}</View>}
      </View>
      {width > 2 * PADDING && children(width - 2 * PADDING)}
    </View>
  )
}

const PADDING = 16

const styles = StyleSheet.create({
  stack: { gap: 13, marginBottom: 13 },
  card: {
    padding: PADDING,
    paddingBottom: 15,
    borderRadius: 20,
    backgroundColor: C.paper,
    boxShadow: '0 2px 10px rgba(34,49,43,0.04)',
  },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  title: { ...T.serifCardTitle, color: C.ink },
  range: { ...T.micro, fontSize: 10.5, color: C.inkMute },
  action: { marginLeft: 'auto' },
})
