import { moodLabel } from '@/check-in/moods'
import { effectsWithoutMedicine } from '@/check-in/side-effect-changes'
import { isRecord } from '@/store/stored-json'
import {
  FATIGUE_LABEL,
  FEVER_LABEL,
  fmtDateZh,
  JOINT_LABEL,
  SLEEP_LABEL,
} from '@/timeline/day-texts'
import type { TimelineDaily } from '@/timeline/timeline-entry'
import { t } from '@/ui/locale'

type DailyAnswers = Pick<TimelineDaily, 'symptoms' | 'medications'>

export interface SideEffectGroup {
  /** None for effects that were recorded without a medicine. */
  medicationName: string | null
  effects: string[]
}

const LONGEST_SUMMARY = 3

/** What stands out of a day, in one line. */
export function dailySummary(daily: DailyAnswers) {
  const { mood, fatigue, sleep, jointDiscomfort, rash, fever, mouthUlcer, foamyOrBloodyUrine } =
    daily.symptoms
  const effects = medicationSideEffectGroups(daily).flatMap((group) => group.effects)
  const parts = [
    mood && moodLabel(mood),
    fatigue && FATIGUE_LABEL[fatigue],
    sleep && SLEEP_LABEL[sleep],
    jointDiscomfort &&
      jointDiscomfort !== 'none' &&
      t('timeline.jointSummary', { level: JOINT_LABEL[jointDiscomfort] }),
    rash && t('timeline.rashSummary'),
    fever && fever !== 'normal' && FEVER_LABEL[fever],
    mouthUlcer && t('timeline.ulcerSummary'),
    foamyOrBloodyUrine && t('timeline.urineSummary'),
    effects.length > 0 && t('timeline.medicationEffectsSummary', { count: effects.length }),
  ].filter(Boolean)
  return parts.slice(0, LONGEST_SUMMARY).join(' · ') || t('timeline.recordSaved')
}

/** The side effects of a day by medicine, in the order of its medicines; last those that are put down to none. */
export function medicationSideEffectGroups({ symptoms, medications }: DailyAnswers) {
  const { medicationSideEffectsByMedication: byMedication } = symptoms
  const places = new Map(medications.map(({ name }, place) => [name, place]))
  const placeOf = ({ medicationName }: SideEffectGroup) =>
    places.get(medicationName!) ?? medications.length
  const groups: SideEffectGroup[] = Object.entries(isRecord(byMedication) ? byMedication : {})
    .map(([name, effects]) => ({ medicationName: name.trim(), effects: uniqueEffects(effects) }))
    .filter(({ medicationName }) => medicationName)
    .sort((a, b) => placeOf(a) - placeOf(b))
  const others = { medicationName: null, effects: uniqueEffects(effectsWithoutMedicine(symptoms)) }
  return [...groups, others].filter(({ effects }) => effects.length > 0)
}

function uniqueEffects(stored: unknown) {
  const texts = Array.isArray(stored) ? stored.filter((effect) => typeof effect === 'string') : []
  return [...new Set(texts.map((effect) => effect.trim()).filter(Boolean))]
}

/** "今天" for today, a date for any other day. */
export function formatDateLabel(date: string, today: string) {
  const isToday = date === today
  return { label: isToday ? t('common.today') : fmtDateZh(date), isToday }
}
