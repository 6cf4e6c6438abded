import { seededRandom } from '@/dev-seed/ten-years/seeded-random'

/**
 * How the illness goes: how active it is in the kidneys, joints, skin and blood, from 0 to 1. Between two
 * months it changes evenly. Everything else in this life follows from here.
 */
// oxfmt-ignore
const COURSE: [month: number, kidney: number, joints: number, skin: number, blood: number][] = [
  [0, 0.22, 0.9, 0.9, 0.75], // She falls ill.
  [1, 0.16, 0.55, 0.6, 0.45],
  [3, 0.08, 0.25, 0.25, 0.2],
  [7, 0.04, 0.12, 0.1, 0.12],
  [24, 0.03, 0.08, 0.06, 0.08],
  [26.5, 0.2, 0.15, 0.12, 0.2],
  [28, 0.9, 0.4, 0.35, 0.55], // The kidneys are inflamed.
  [30, 0.75, 0.15, 0.12, 0.3],
  [34, 0.42, 0.1, 0.06, 0.15],
  [40, 0.18, 0.08, 0.05, 0.1],
  [50, 0.07, 0.08, 0.04, 0.06],
  [61, 0.05, 0.1, 0.08, 0.08],
  [62.5, 0.07, 0.68, 0.6, 0.25], // Sore joints and a rash.
  [65, 0.05, 0.25, 0.2, 0.12],
  [68, 0.03, 0.08, 0.05, 0.06],
  [91, 0.03, 0.07, 0.04, 0.05],
  [94, 0.16, 0.18, 0.12, 0.18],
  [95.5, 0.52, 0.42, 0.25, 0.45], // The kidneys again, after less medicine.
  [98, 0.34, 0.16, 0.08, 0.2],
  [103, 0.13, 0.1, 0.05, 0.1],
  [110, 0.05, 0.07, 0.04, 0.06],
  [117, 0.03, 0.06, 0.04, 0.05],
  [119.5, 0.06, 0.2, 0.1, 0.1],
  [121, 0.06, 0.16, 0.08, 0.1],
]

/** Milligrams a day from that month on. */
// oxfmt-ignore
export const PREDNISONE_STEPS: [month: number, milligrams: number][] = [
  [0.02, 40], [1, 30], [1.7, 25], [2.4, 20], [3.4, 15], [5, 10], [8, 7.5], [14, 5],
  [28.1, 50], [29.2, 40], [30.2, 30], [31.4, 25], [32.6, 20], [34.5, 15], [37, 10], [43, 7.5], [50, 5],
  [62.6, 15], [63.7, 10], [66, 7.5], [71, 5],
  [95.6, 30], [96.6, 25], [97.4, 20], [98.6, 15], [101, 10], [105, 7.5], [110, 5],
]

/** Short illnesses that have nothing to do with the long one. */
// oxfmt-ignore
export const INFECTIONS: { month: number; days: number; kind: 'cold' | 'chest' | 'bladder' | 'stomach' }[] = [
  { month: 10.9, days: 6, kind: 'cold' },
  { month: 20.1, days: 4, kind: 'stomach' }, // Her liver no longer bears azathioprine.
  { month: 31.7, days: 9, kind: 'chest' },
  { month: 46.3, days: 5, kind: 'cold' },
  { month: 57.2, days: 6, kind: 'bladder' },
  { month: 71.6, days: 7, kind: 'cold' },
  { month: 83.1, days: 8, kind: 'chest' },
  { month: 100.8, days: 5, kind: 'bladder' },
  { month: 108.2, days: 6, kind: 'cold' },
]

/** Days in hospital, during which nobody fills in an app. */
const HOSPITAL_STAYS = [
  { month: 0.05, days: 12 },
  { month: 28.05, days: 16 },
]

const DAYS_A_MONTH = 30.4375

export type HospitalName = 'university' | 'city' | 'district'

export interface Visit {
  day: number
  hospital: HospitalName
  /** Of the specialist, or to have blood and urine looked at during a short illness. */
  reason: 'specialist' | 'infection'
}

/** Ten years, counted in days from the first, 0, to today. */
export interface LifeCourse extends Days {
  visits: readonly Visit[]
  /** The days on which she tells the app how she is. Today is left for whoever tries it. */
  diaryDays: readonly number[]
  /** Medicines change at the visit nearest to that month, and are taken so from the next day on. */
  dayOfChange: (month: number) => number
  /** Milligrams on that day. */
  prednisoneOn: (day: number) => number
}

type Days = ReturnType<typeof countDays>

export function tellLifeCourse(today: string): LifeCourse {
  const days = countDays(today)
  const visits = planVisits(days)
  const changes = new Map<number, number>()
  const dayOfChange = (month: number) => {
    const day = changes.get(month) ?? findDayOfChange(visits, month)
    changes.set(month, day)
    return day
  }
  const steps = PREDNISONE_STEPS.map(([month, milligrams]) => ({
    day: dayOfChange(month),
    milligrams,
  }))
  const prednisoneOn = (day: number) => steps.findLast((step) => step.day <= day)?.milligrams ?? 0
  return { ...days, visits, diaryDays: chooseDiaryDays(days), dayOfChange, prednisoneOn }
}

function findDayOfChange(visits: readonly Visit[], month: number) {
  const distance = ({ day }: Visit) => Math.abs(day - startOfMonth(month))
  const nearest = visits
    .filter(({ reason }) => reason === 'specialist')
    .reduce((best, visit) => (distance(visit) < distance(best) ? visit : best))
  return nearest.day + 1
}

function countDays(today: string) {
  const [year = 0, month = 0, dayOfMonth = 0] = today.split('-').map(Number)
  const firstDay = Date.UTC(year - 10, month - 1, dayOfMonth)
  // In UTC each day has 24 hours, whatever clocks do where the person lives.
  const dayMs = 24 * 60 * 60 * 1000
  const lastDay = Math.round((Date.UTC(year, month - 1, dayOfMonth) - firstDay) / dayMs)

  const dateOf = (day: number) => new Date(firstDay + day * dayMs).toISOString().slice(0, 10)
  const weekdayOf = (day: number) => (new Date(firstDay + day * dayMs).getUTCDay() + 6) % 7
  return {
    lastDay,
    dateOf,
    /** From 0 for Monday. */
    weekdayOf,
    /** From 1 for January. */
    monthOfYear: (day: number) => Number(dateOf(day).slice(5, 7)),
  }
}

/** The day on which a month of the life begins. */
export function startOfMonth(month: number) {
  return Math.round(month * DAYS_A_MONTH)
}

export const infectionOn = (day: number) => INFECTIONS.find((infection) => lasts(infection, day))

const isInHospital = (day: number) => HOSPITAL_STAYS.some((stay) => lasts(stay, day))

function lasts({ month, days }: { month: number; days: number }, day: number) {
  return day >= startOfMonth(month) && day < startOfMonth(month) + days
}

/** Now and then she forgets it for a week. */
function chooseDiaryDays({ lastDay }: Days) {
  const random = seededRandom('diary')
  const days: number[] = []
  for (let day = 0; day < lastDay; day++) {
    if (random.chance(0.011)) day += 1 + Math.floor(random.fraction() * 8)
    if (day < lastDay && !isInHospital(day)) days.push(day)
  }
  return days
}

export interface Activity {
  kidney: number
  joints: number
  skin: number
  blood: number
  /** What is felt and measured of all of it together. */
  overall: number
}

export function activityOn(day: number): Activity {
  const month = Math.max(0, day / DAYS_A_MONTH)
  const next = Math.max(
    1,
    COURSE.findIndex(([start]) => start > month),
  )
  const [from, ...before] = COURSE[next - 1]!
  const [to, ...after] = COURSE[next]!
  const share = Math.min(1, (month - from) / (to - from))
  const [kidney = 0, joints = 0, skin = 0, blood = 0] = before.map(
    (level, at) => level + (after[at]! - level) * share,
  )
  const overall = Math.max(kidney, joints * 0.7, skin * 0.7, blood * 0.9)
  return { kidney, joints, skin, blood, overall }
}

/** The more active the illness, the sooner the next visit; and the person comes when it has got worse. */
function planVisits({ lastDay, weekdayOf }: Days): Visit[] {
  const random = seededRandom('visits')
  const visits: Visit[] = []
  let day = 0
  while (day <= lastDay - 4) {
    const { overall } = activityOn(day)
    const hospital = overall > 0.3 || random.chance(0.5) ? 'university' : 'city'
    visits.push({ day, hospital, reason: 'specialist' })
    const wait = overall > 0.5 ? 20 : overall > 0.25 ? 32 : overall > 0.11 ? 50 : 80
    const latest = day + wait + Math.round(random.around(4))
    while (day < latest && activityOn(day).overall < overall + 0.25) day++
    // Nobody goes to the specialist with a cold, nor at weekends.
    if (infectionOn(day)) day += 14
    if (weekdayOf(day) >= 5) day += 7 - weekdayOf(day)
  }
  for (const { month, kind } of INFECTIONS) {
    const secondDay = startOfMonth(month) + 1
    visits.push(
      kind === 'stomach'
        ? { day: secondDay, hospital: 'city', reason: 'specialist' }
        : { day: secondDay, hospital: 'district', reason: 'infection' },
    )
  }
  return visits.sort((one, other) => one.day - other.day)
}
