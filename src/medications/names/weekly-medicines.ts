import { getMedicationSideEffectMatch } from '@/medications/side-effects/side-effect-matching'

/** The ways in which people and hospitals also write 甲氨蝶呤. */
const METHOTREXATE = /[甲氨胺]{2}[蝶喋碟叠]|mtx/i

/** Methotrexate is taken once a week: taken daily, it can kill. */
export function isTakenWeekly(name: string) {
  return (
    METHOTREXATE.test(name) || getMedicationSideEffectMatch(name)?.info.canonicalName === '甲氨蝶呤'
  )
}
