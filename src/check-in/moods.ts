import { t, textsByName } from '@/ui/locale'

/** From the best to the worst. */
export const MOODS = [
  {
    value: 'happy',
    labelKey: 'today.moodHappy',
    selectorColor: '#2F855E',
    heatCell: '#A9D4BC',
    tilt: '-5deg',
  },
  {
    value: 'calm',
    labelKey: 'today.moodCalm',
    selectorColor: '#6FAF90',
    heatCell: '#DDEEE0',
    tilt: '3deg',
  },
  {
    value: 'low',
    labelKey: 'today.moodLow',
    selectorColor: '#C79149',
    heatCell: '#E6CE94',
    tilt: '-2deg',
  },
  {
    value: 'edgy',
    labelKey: 'today.moodEdgy',
    selectorColor: '#E08A6E',
    heatCell: '#E69076',
    tilt: '4deg',
  },
] as const

export type MoodValue = (typeof MOODS)[number]['value']

export function isMoodValue(value: unknown): value is MoodValue {
  return MOODS.some((mood) => mood.value === value)
}

export function moodLabel(value: unknown) {
  return isMoodValue(value) ? MOOD_LABEL[value] : t('common.unknown')
}

export const MOOD_LABEL = textsByName(byMood(({ labelKey }) => labelKey))

export const MOOD_HEAT_CELL = byMood(({ heatCell }) => heatCell)

function byMood<Property>(read: (mood: (typeof MOODS)[number]) => Property) {
  const entries = MOODS.map((mood) => [mood.value, read(mood)] as const)
  return Object.fromEntries(entries) as Record<MoodValue, Property>
}
