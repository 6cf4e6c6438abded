/*
 * Works out from one table which medicines are taken on a day of the life, and how much of each.
 * The months in the table become days through `dayOfChange`, so a dose begins the day after a
 * specialist visit. `currentDose` picks the step in force, and both the day's planned intakes and
 * the doctor's prescription lines build on it, which keeps them in agreement. The rows of the
 * person's plans take the last step of each medicine instead.
 */
import type { SampleRow } from '@/dev-seed/sample-rows'
import { type LifeCourse, PREDNISONE_STEPS } from '@/dev-seed/ten-years/life-course'

/** How much is taken at which times, from one month of the life on. */
interface Dose {
  month: number
  /**
   * Runs parallel to the amounts: the amount at an index is taken at the time at that index.
   */
  times: readonly string[]
  /** Tablets or syringes. */
  amounts: readonly number[]
  /** Differs at weekends, where given. */
  weekendAmounts?: readonly number[]
}

interface Medicine {
  name: string
  /** What one tablet or syringe holds. */
  content: readonly [amount: number, unit: 'g' | 'mg']
  shape: 'round' | 'oblong' | 'capsule' | 'syringe'
  colorKey: string
  /** As the doctor writes it behind the times a day. */
  advice: string | null
  /**
   * Ascending by month, because `currentDose` takes the last step that has begun and the first
   * step marks the start of the plan.
   */
  doses: readonly Dose[]
  /**
   * The day this resolves to is the first one without the medicine, so the plan's end date lies
   * one day earlier.
   */
  endMonth?: number
  /** 0 for Monday; taken on this day of the week only. */
  weekday?: number
  /**
   * Counted from the first step: with 2, it is taken on days 0, 2 and 4 and not on 1 and 3.
   */
  intervalDays?: number
  /** The person has removed the plan, not just let it end. */
  isRemoved?: boolean
  /** What was left when it was last counted, and how long ago that was. */
  stock: readonly [count: number, daysAgo: number]
}

const PIECE_OF_SHAPE = { round: '片', oblong: '片', capsule: '粒', syringe: '支' }

const MORNING = ['08:00']
const TWICE = ['08:00', '20:00']

/**
 * The order of the keys is that of the day's list, of the prescription and of `sort_order`.
 * Prednisone takes its steps from the life course and divides them by the 5 mg of a tablet, so 7.5
 * mg become 1.5 tablets; that divisor and its `content` have to change together.
 */
const MEDICINES = {
  hydroxychloroquine: {
    name: '羟氯喹',
    content: [0.2, 'g'],
    shape: 'oblong',
    colorKey: 'mint',
    advice: '餐后',
    doses: [
      { month: 0.02, times: TWICE, amounts: [1, 1] },
      { month: 72.2, times: TWICE, amounts: [1, 1], weekendAmounts: [1, 0] },
    ],
    stock: [86, 12],
  },
  prednisone: {
    name: '醋酸泼尼松',
    content: [5, 'mg'],
    shape: 'round',
    colorKey: 'amber',
    advice: '早餐后',
    doses: PREDNISONE_STEPS.map(([month, milligrams]) => ({
      month,
      times: MORNING,
      amounts: [milligrams / 5],
    })),
    stock: [100, 33],
  },
  azathioprine: {
    name: '硫唑嘌呤',
    content: [50, 'mg'],
    shape: 'round',
    colorKey: 'sand',
    advice: '餐后',
    doses: [
      { month: 1, times: ['12:30'], amounts: [1] },
      { month: 2.4, times: ['08:00', '19:00'], amounts: [1, 1] },
    ],
    endMonth: 20.2,
    isRemoved: true,
    stock: [14, 3000],
  },
  mycophenolate: {
    name: '吗替麦考酚酯',
    content: [0.25, 'g'],
    shape: 'capsule',
    colorKey: 'sky',
    advice: '空腹，间隔约12小时',
    doses: [
      { month: 28.1, times: TWICE, amounts: [3, 3] },
      { month: 41, times: TWICE, amounts: [2, 2] },
      { month: 74, times: TWICE, amounts: [2, 1] },
      { month: 87, times: TWICE, amounts: [1, 1] },
      { month: 95.6, times: TWICE, amounts: [3, 3] },
      { month: 107, times: TWICE, amounts: [2, 2] },
    ],
    stock: [120, 9],
  },
  irbesartan: {
    name: '厄贝沙坦',
    content: [150, 'mg'],
    shape: 'oblong',
    colorKey: 'lilac',
    advice: null,
    doses: [
      { month: 36, times: MORNING, amounts: [1] },
      { month: 84, times: MORNING, amounts: [0.5] },
      { month: 95.6, times: MORNING, amounts: [1] },
    ],
    stock: [28, 21],
  },
  calcium: {
    name: '碳酸钙D3',
    content: [0.6, 'g'],
    shape: 'oblong',
    colorKey: 'white',
    advice: '午餐后',
    doses: [{ month: 0.02, times: ['12:30'], amounts: [1] }],
    stock: [60, 40],
  },
  alendronate: {
    name: '阿仑膦酸钠',
    content: [70, 'mg'],
    shape: 'round',
    colorKey: 'slate',
    advice: '晨起空腹，大杯清水送服，30分钟内不平卧',
    doses: [{ month: 30.3, times: ['06:40'], amounts: [1] }],
    endMonth: 66,
    weekday: 6,
    stock: [2, 1700],
  },
  cotrimoxazole: {
    name: '复方磺胺甲噁唑',
    content: [0.48, 'g'],
    shape: 'round',
    colorKey: 'olive',
    advice: '多饮水',
    doses: [{ month: 28.7, times: ['20:30'], amounts: [1] }],
    endMonth: 34.9,
    intervalDays: 2,
    isRemoved: true,
    stock: [6, 2600],
  },
  belimumab: {
    name: '贝利尤单抗',
    content: [200, 'mg'],
    shape: 'syringe',
    colorKey: 'rose',
    advice: '皮下注射，轮换部位',
    doses: [{ month: 97.5, times: ['20:30'], amounts: [1] }],
    weekday: 3,
    stock: [5, 18],
  },
} satisfies Record<string, Medicine>

export type MedicineKey = keyof typeof MEDICINES
const KEYS = Object.keys(MEDICINES) as MedicineKey[]
const medicineOf = (key: MedicineKey): Medicine => MEDICINES[key]

export const medicineId = (key: MedicineKey) => `ten-years-${key}`
export const nameOfMedicine = (key: MedicineKey) => medicineOf(key).name

/** Whether the medicine is being taken in that time, if not on that very day. */
export function takesOn(life: LifeCourse, key: MedicineKey, day: number) {
  return currentDose(life, medicineOf(key), day) !== undefined
}

/**
 * Undefined before the first step and from the end day on. The end is tested first, because the
 * last step would otherwise run on.
 */
function currentDose({ dayOfChange }: LifeCourse, { doses, endMonth }: Medicine, day: number) {
  if (endMonth !== undefined && day >= dayOfChange(endMonth)) return undefined
  return doses.findLast(({ month }) => dayOfChange(month) <= day)
}

export interface PlannedDoses {
  key: MedicineKey
  name: string
  unit: '支' | '片'
  times: readonly string[]
  amounts: readonly number[]
  pillsPerTime: number
}

/** What is to be taken on that day, in the order in which the person sees it. */
export function planDoses(life: LifeCourse, day: number): PlannedDoses[] {
  const weekday = life.weekdayOf(day)
  return KEYS.flatMap((key) => {
    const medicine = medicineOf(key)
    const dose = currentDose(life, medicine, day)
    if (!dose || (medicine.weekday ?? weekday) !== weekday) return []
    // Measured from the first step and not the current one, so that a change of dose does not
    // shift the rhythm. Without an interval the remainder by 1 is 0 and the day passes.
    const daysSinceStart = day - life.dayOfChange(medicine.doses[0]!.month)
    if (daysSinceStart % (medicine.intervalDays ?? 1) !== 0) return []
    const isWeekend = weekday >= 5
    // With weekend amounts of 1 and 0 the evening time stays in the list with nothing to take,
    // while `pillsPerTime` keeps the ordinary first amount.
    return {
      key,
      name: medicine.name,
      unit: medicine.shape === 'syringe' ? '支' : '片',
      times: dose.times,
      amounts: (isWeekend && dose.weekendAmounts) || dose.amounts,
      pillsPerTime: dose.amounts[0]!,
    }
  })
}

/** The plans as the person has them today. */
export function medicationRows({ lastDay, dateOf, dayOfChange }: LifeCourse): SampleRow[] {
  return KEYS.map((key, position) => {
    const { doses, stock, isRemoved = false, ...medicine } = medicineOf(key)
    // The last step counts even if the medicine has ended, so a stopped plan shows the dose it
    // ended with.
    const { times, amounts, weekendAmounts, month } = doses.at(-1)!
    const [count, countedDaysAgo] = stock
    const dateOfChange = (at: number) => dateOf(dayOfChange(at))
    const weekdays = medicine.weekday === undefined ? [0, 1, 2, 3, 4, 5, 6] : [medicine.weekday]
    // Weekend amounts also make a plan weekly: all seven days are listed, and `day_doses` holds
    // the amounts of each, five times [1,1] and then twice [1,0] for hydroxychloroquine.
    const isWeekly = medicine.weekday !== undefined || weekendAmounts !== undefined
    const dayDoses = weekendAmounts && weekdays.map((day) => (day < 5 ? amounts : weekendAmounts))
    // An ended plan has no reminders and gets an end date, but `is_active` is 0 only where the
    // person removed it. Alendronate therefore stays active with its end long past.
    return {
      id: medicineId(key),
      name: medicine.name,
      strength: `${medicine.content.join('')}/${PIECE_OF_SHAPE[medicine.shape]}`,
      pills_per_time: amounts[0]!,
      dose_amounts: JSON.stringify(amounts),
      day_doses: dayDoses ? JSON.stringify(dayDoses) : null,
      dose_count: amounts.length,
      freq_mode: isWeekly ? 'weekly' : medicine.intervalDays ? 'interval' : 'daily',
      weekdays: JSON.stringify(isWeekly ? weekdays : [0, 2, 4]),
      interval_days: medicine.intervalDays ?? null,
      times: JSON.stringify(times),
      reminder: medicine.endMonth ? 0 : 1,
      start_date: dateOfChange(doses[0]!.month),
      end_date: medicine.endMonth ? dateOf(dayOfChange(medicine.endMonth) - 1) : null,
      color_key: medicine.colorKey,
      shape: medicine.shape,
      stock_tracking: 1,
      stock: count,
      stock_as_of_date: dateOf(lastDay - countedDaysAgo),
      buy_reminder: medicine.endMonth ? 0 : 1,
      buy_lead_days: 7,
      record_note_enabled: medicine.shape === 'syringe' ? 1 : 0,
      is_active: isRemoved ? 0 : 1,
      sort_order: position,
      created_at: `${dateOfChange(doses[0]!.month)}T12:10:00.000Z`,
      updated_at: `${dateOfChange(medicine.endMonth ?? month)}T12:10:00.000Z`,
    }
  })
}

export interface Prescription {
  name: string
  dose: string
  frequency: string
  note: string | null
}

/** What the doctor writes down on that day. */
export function prescribe(life: LifeCourse, day: number): Prescription[] {
  return KEYS.flatMap((key) => {
    const medicine = medicineOf(key)
    const dose = currentDose(life, medicine, day)
    if (!dose) return []
    const [content, unit] = medicine.content
    // Equal amounts collapse into one, so 3 and 3 capsules of 0.25 g read 0.75g, while 2 and 1
    // read 0.5g（早）/0.25g（晚）.
    const amounts = [...new Set(dose.amounts)].map((amount) => `${round(amount * content)}${unit}`)
    return {
      name: medicine.name,
      dose: amounts.join('（早）/') + (amounts.length > 1 ? '（晚）' : ''),
      frequency: describeFrequency(medicine, dose),
      note: medicine.advice,
    }
  })
}

/**
 * Removes the noise of binary fractions, and `Number` then drops trailing zeros: 0.750 becomes
 * 0.75.
 */
const round = (amount: number) => Number(amount.toFixed(3))

/**
 * Weekly and alternate-day medicines come first, since they have a single time too and would
 * otherwise read as daily. More than one time reads as twice a day.
 */
function describeFrequency({ weekday, intervalDays }: Medicine, { times, weekendAmounts }: Dose) {
  if (weekday !== undefined) return '每周一次'
  if (intervalDays) return '隔日一次'
  if (weekendAmounts) return '工作日每日两次，周末每日一次'
  return times.length === 1 ? '每日一次' : '每日两次'
}
