import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import { ChipGrid } from '@/check-in/controls/chip-grid'
import { SymptomChip } from '@/check-in/controls/symptom-chip'
import { EnergyDot, SleepStateIcon } from '@/check-in/controls/symptom-glyphs'
import { t, type TextKey } from '@/ui/locale'
import { C } from '@/ui/tokens'

interface SymptomOption<Value> {
  value: Value
  labelKey: TextKey
  icon?: (active: boolean) => ReactNode
}

type SymptomOptions = {
  [Field in 'fatigue' | 'sleep' | 'jointDiscomfort' | 'fever']: readonly SymptomOption<
    NonNullable<CheckInSymptoms[Field]>
  >[]
}

const energy = (level: number) => (active: boolean) => <EnergyDot level={level} active={active} />
const night = (kind: NonNullable<CheckInSymptoms['sleep']>, color: string) => (active: boolean) => (
  <SleepStateIcon kind={kind} color={color} active={active} />
)
const dot = (color: string) => (active: boolean) => (
  <View style={[styles.dot, { backgroundColor: active ? 'rgba(255,255,255,0.9)' : color }]} />
)

/** The answers to each question in their order, alike wherever a day is edited. */
export const SYMPTOM_OPTIONS: SymptomOptions = {
  fatigue: [
    { value: 'good', labelKey: 'today.energyGood', icon: energy(4) },
    { value: 'slightly_tired', labelKey: 'today.energySlightlyTired', icon: energy(3) },
    { value: 'quite_tired', labelKey: 'today.energyQuiteTired', icon: energy(2) },
    { value: 'need_rest', labelKey: 'today.energyNeedRest', icon: energy(1) },
  ],
  sleep: [
    { value: 'restful', labelKey: 'today.sleepRestful', icon: night('restful', C.sage) },
    { value: 'okay', labelKey: 'today.sleepOkay', icon: night('okay', C.sky) },
    { value: 'restless', labelKey: 'today.sleepRestless', icon: night('restless', C.amber) },
    { value: 'poor', labelKey: 'today.sleepPoor', icon: night('poor', C.coral) },
  ],
  jointDiscomfort: [
    { value: 'none', labelKey: 'today.none', icon: dot(C.inkGhost) },
    { value: 'mild', labelKey: 'today.mild', icon: dot(C.sageMist) },
    { value: 'moderate', labelKey: 'today.moderate', icon: dot(C.amber) },
    { value: 'obvious', labelKey: 'today.obvious', icon: dot(C.coral) },
  ],
  fever: [
    { value: 'normal', labelKey: 'today.normal' },
    { value: 'low_fever', labelKey: 'today.lowFever' },
    { value: 'high_fever', labelKey: 'today.highFever' },
  ],
}

const COLUMNS = { fatigue: 2, sleep: 2, jointDiscomfort: 4, fever: 3 }

interface SymptomChoicesProps<Field extends keyof SymptomOptions> {
  field: Field
  value: CheckInSymptoms[Field]
  /** Called with nothing when the chosen answer is pressed again. */
  onChange: (value: CheckInSymptoms[Field]) => void
}

/** The chips of one question. */
export function SymptomChoices<Field extends keyof SymptomOptions>({
  field,
  value,
  onChange,
}: SymptomChoicesProps<Field>) {
  return (
    <ChipGrid columns={COLUMNS[field]}>
      {SYMPTOM_OPTIONS[field].map((option) => {
        const active = option.value === value
        return (
          <SymptomChip
            key={option.value}
            label={t<TextKey>(option.labelKey)}
            icon={option.icon?.(active)}
            active={active}
            onPress={() => onChange(active ? undefined : option.value)}
          />
        )
      })}
    </ChipGrid>
  )
}

const styles = StyleSheet.create({ dot: { width: 8, height: 8, borderRadius: 4 } })
