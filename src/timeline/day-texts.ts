import { clock } from '@/platform/clock'
import { readTypedDay } from '@/reports/papers/typed-day'
import { textsByName } from '@/ui/locale'

export const FATIGUE_LABEL = textsByName({
  good: 'today.energyGood',
  slightly_tired: 'today.energySlightlyTired',
  quite_tired: 'today.energyQuiteTired',
  need_rest: 'today.energyNeedRest',
})

export const SLEEP_LABEL = textsByName({
  restful: 'today.sleepRestful',
  okay: 'today.sleepOkay',
  restless: 'today.sleepRestless',
  poor: 'today.sleepPoor',
})

export const JOINT_LABEL = textsByName({
  none: 'today.none',
  mild: 'today.mild',
  moderate: 'today.moderate',
  obvious: 'today.obvious',
})

export const FEVER_LABEL = textsByName({
  normal: 'today.normal',
  low_fever: 'today.lowFever',
  high_fever: 'today.highFever',
})

/** "3月5日", with its year when that is another one or asked for. What is no date stays as it was typed. */
export function fmtDateZh(date: string, withYear = false) {
  const text = date.includes('T') ? date : `${readTypedDay(date)}T00:00:00`
  const day = new Date(text)
  const year = day.getFullYear()
  if (Number.isNaN(year)) return date
  const isThisYear = year === new Date(clock.now()).getFullYear()
  return `${withYear || !isThisYear ? `${year}年` : ''}${day.getMonth() + 1}月${day.getDate()}日`
}
