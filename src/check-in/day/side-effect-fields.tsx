import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import type { CheckInMedication } from '@/check-in/check-in'
import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import type { EditDay } from '@/check-in/day/day-edits'
import { Action, Field } from '@/check-in/day/form-parts'
import { withoutSideEffect, withSideEffects } from '@/check-in/side-effect-changes'
import { todayStyles } from '@/check-in/today-styles'
import { MedicationSideEffectCheckInCard } from '@/medications/side-effects/medication-side-effect-check-in-card'
import { t } from '@/ui/locale'
import { pressOnce } from '@/ui/second-press'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface SideEffectFieldsProps {
  medications: readonly CheckInMedication[]
  symptoms: CheckInSymptoms
  edit: EditDay
}

/** What the day's medicines may have brought with them. Older days name effects without a medicine. */
export const SideEffectFields = memo(function SideEffectFields({
  medications,
  symptoms,
  edit,
}: SideEffectFieldsProps) {
  const { medicationSideEffects: effects = [], medicationSideEffectsByMedication: chosen = {} } =
    symptoms
  return (
    <>
      <MedicationSideEffectCheckInCard
        medications={medications.map(({ name }) => ({ name, color: C.sage }))}
        value={chosen}
        onChange={(next) =>
          edit((edits) => ({ symptoms: withSideEffects(edits.symptoms, chosen, next) }))
        }
      />
      {effects.length > 0 && (
        <View style={todayStyles.card}>
          <Field title={t('dailyEditor.discomfort')}>
            {effects.map((effect) => (
              <View key={effect} style={styles.effect}>
                <Text style={styles.name}>{effect}</Text>
                <Action
                  label={t('dailyEditor.remove')}
                  of={effect}
                  onPress={pressOnce(() =>
                    edit((edits) => ({ symptoms: withoutSideEffect(edits.symptoms, effect) })),
                  )}
                />
              </View>
            ))}
          </Field>
        </View>
      )}
    </>
  )
})

const styles = StyleSheet.create({
  effect: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: L.space.md,
    minHeight: L.touchMin,
  },
  name: { ...T.body, flexShrink: 1, color: C.ink },
})
