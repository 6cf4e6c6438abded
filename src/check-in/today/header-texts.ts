import { t } from '@/ui/locale'

const WEEKDAYS = ['日', '一', '二', '三', '四', '五', '六']

/** "3月5日周二", in every language of the app. */
export function formatTodayHeaderDate(date: Date) {
  return `${date.getMonth() + 1}月${date.getDate()}日周${WEEKDAYS[date.getDay()]}`
}

export function timeGreeting(hour: number) {
  if (hour < 6) return t('today.lateNight')
  if (hour < 11) return t('today.morning')
  if (hour < 14) return t('today.lateMorning')
  return hour < 18 ? t('today.afternoon') : t('today.evening')
}
