import { fmtDose } from '@/medications/dose-text'
import { hasMixedDoseAmounts, totalDoseAmount } from '@/medications/doses'
import {
  countDosesOfDay,
  type DoseSchedule,
  hasOwnDays,
  totalOfDay,
} from '@/medications/editor/dose-schedule'
import { slotsByTime } from '@/medications/schedule'

export const WEEKDAY_NAMES = ['一', '二', '三', '四', '五', '六', '日'] as const
export const weekdayName = (weekday: number) => `周${WEEKDAY_NAMES[weekday]}`

export function timeOfDayLabel(time: string) {
  const hour = Number(time.slice(0, 2))
  if (hour < 11) return '早晨'
  return hour < 17 ? '下午' : '晚上'
}

export function describeFrequency(schedule: DoseSchedule): string {
  const { freqMode, weekdays, intervalDays, cycle, times } = schedule
  const perDay = `每天 ${times.length} 次`
  if (freqMode === 'weekly') {
    if (weekdays.length === 0) return '请选择星期'
    const days = weekdays.map((weekday) => WEEKDAY_NAMES[weekday]).join('·')
    return `每周${days} · 服药日${perDay}`
  }
  if (freqMode === 'interval') return `每 ${intervalDays} 天服药 · 服药日${perDay}`
  if (freqMode === 'cycle') return `服 ${cycle.on} 天 · 停 ${cycle.off} 天 · 服药日${perDay}`
  return perDay
}

/** What the form comes to: an amount with its label, and what it is made of. */
export function previewSchedule(schedule: DoseSchedule) {
  const { weekdays, times, doseAmounts, shape } = schedule
  if (hasOwnDays(schedule)) {
    const totals = weekdays.map((weekday) => totalOfDay(schedule, weekday))
    const counts = weekdays.map((weekday) => countDosesOfDay(schedule, weekday))
    return {
      label: '每周合计',
      amount: totalDoseAmount(totals),
      details: [
        ...weekdays.map((weekday, index) => `${weekdayName(weekday)} ${fmtDose(totals[index]!)}`),
        `每天 ${describeSpan(counts)} 次`,
      ],
    }
  }
  if (hasMixedDoseAmounts(doseAmounts))
    return {
      label: '每天合计',
      amount: totalDoseAmount(doseAmounts),
      details: [
        ...slotsByTime(times).map(
          (slot) => `${timeOfDayLabel(times[slot]!)} ${fmtDose(doseAmounts[slot]!)}`,
        ),
        describeFrequency(schedule),
      ],
    }
  return {
    label: shape === 'syringe' ? '每次使用' : '每次服用',
    amount: doseAmounts[0]!,
    details: [describeFrequency(schedule)],
  }
}

/** "2" or "2–3". */
export function describeSpan(numbers: readonly number[]) {
  const least = Math.min(...numbers)
  const most = Math.max(...numbers)
  return least === most ? String(least) : `${least}–${most}`
}

/** Why the doses are laid out as they are, and where to go for another way. */
export function explainDoses(schedule: DoseSchedule): string {
  const { freqMode, weekdays } = schedule
  if (hasOwnDays(schedule))
    return `这 ${weekdays.length} 天各自一组：几点吃、吃多少、吃几次，都在那组里改。点时间会一起修改所有使用这个时间的日子`
  if (freqMode === 'weekly') return '只选了一天'
  if (freqMode === 'interval' || freqMode === 'cycle')
    return '此频率不按星期循环，每个服药日用量相同'
  return '每天一样。每天吃多少不一样：频率改选「每周」'
}
