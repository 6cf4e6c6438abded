import {
  doseCountFromTimes,
  normalizeDayDoses,
  normalizeDoseCount,
  syncDoseAmountsToDoseCount,
  syncTimesToDoseCount,
} from '@/medications/doses'
import type { Medication, MedicationFrequency, MedicationShape } from '@/medications/medication'
import { isMedActiveOnDate, isPlanOver, totalDoseForDate } from '@/medications/schedule'
import {
  calculateMedicationStockOnDate,
  normalizeBuyLeadDays,
  normalizeMedicationStock,
} from '@/medications/stock'
import type { SqlValue } from '@/platform/database.types'
import { isCalendarDate, isTimeOfDay } from '@/store/calendar-days'
import { parseStoredList } from '@/store/stored-json'

export interface MedicationRow {
  id: string
  name: string
  strength: string | null
  pills_per_time: number
  dose_amounts: string | null
  day_doses: string | null
  dose_count: number | null
  freq_mode: MedicationFrequency
  weekdays: string
  interval_days: number | null
  cycle_on: number | null
  cycle_off: number | null
  times: string
  reminder: number
  start_date: string
  end_date: string | null
  color_key: string
  shape: MedicationShape | null
  stock_tracking: number | null
  stock: number
  stock_as_of_date: string | null
  buy_reminder: number | null
  buy_lead_days: number
  record_note_enabled: number
  is_active: number
  sort_order: number
  created_at: string
  updated_at: string
}

/** The fields that a plan is written with. */
const COLUMNS = {
  name: 'name',
  strength: 'strength',
  pillsPerTime: 'pills_per_time',
  doseAmounts: 'dose_amounts',
  dayDoses: 'day_doses',
  doseCount: 'dose_count',
  freqMode: 'freq_mode',
  weekdays: 'weekdays',
  intervalDays: 'interval_days',
  cycleOn: 'cycle_on',
  cycleOff: 'cycle_off',
  times: 'times',
  reminder: 'reminder',
  startDate: 'start_date',
  endDate: 'end_date',
  colorKey: 'color_key',
  shape: 'shape',
  stockTracking: 'stock_tracking',
  stock: 'stock',
  stockAsOfDate: 'stock_as_of_date',
  buyReminder: 'buy_reminder',
  buyLeadDays: 'buy_lead_days',
  recordNoteEnabled: 'record_note_enabled',
  isActive: 'is_active',
  sortOrder: 'sort_order',
  createdAt: 'created_at',
  updatedAt: 'updated_at',
} as const satisfies Partial<Record<keyof Medication, keyof MedicationRow>>

export type WrittenFields = Partial<Pick<Medication, keyof typeof COLUMNS>>

/** The columns of the fields that are given, each with its value; null is given, undefined isn't. */
export function writeColumns(fields: WrittenFields): [column: string, value: SqlValue][] {
  const names = Object.keys(COLUMNS) as (keyof WrittenFields)[]
  return names.flatMap((name) => {
    const value = fields[name]
    return value === undefined ? [] : [[COLUMNS[name], toColumn(value)]]
  })
}

function toColumn(value: SqlValue | boolean | readonly unknown[]): SqlValue {
  if (typeof value === 'boolean') return Number(value)
  return typeof value === 'object' && value ? JSON.stringify(value) : (value as SqlValue)
}

/** The plan as it stands today. Whatever the row holds, each slot has its time and its dose. */
export function readMedication(row: MedicationRow, today: string): Medication {
  const storedTimes = parseStoredList(row.times).map((time) =>
    isTimeOfDay(time) ? time : undefined,
  )
  const doseCount =
    row.dose_count === null ? doseCountFromTimes(storedTimes) : normalizeDoseCount(row.dose_count)
  const shape = row.shape ?? 'capsule'
  const amounts = parseStoredList(row.dose_amounts).map((amount) => {
    const dose = Number(amount ?? NaN)
    return Number.isFinite(dose) ? dose : undefined
  })
  const doseAmounts = syncDoseAmountsToDoseCount(amounts, doseCount, row.pills_per_time, shape)
  const stored = {
    id: row.id,
    name: row.name,
    strength: row.strength,
    pillsPerTime: doseAmounts[0]!,
    doseAmounts,
    dayDoses: normalizeDayDoses(readDayTable(row.day_doses), doseAmounts, shape),
    doseCount,
    freqMode: row.freq_mode,
    weekdays: parseStoredList(row.weekdays).filter(isWeekday),
    intervalDays: row.interval_days,
    cycleOn: row.cycle_on,
    cycleOff: row.cycle_off,
    times: syncTimesToDoseCount(storedTimes, doseCount),
    reminder: row.reminder === 1,
    startDate: isCalendarDate(row.start_date) ? row.start_date : '',
    endDate: isCalendarDate(row.end_date) ? row.end_date : null,
    colorKey: row.color_key,
    shape,
    recordNoteEnabled: row.record_note_enabled === 1,
    stockTracking: row.stock_tracking !== 0,
    stock: normalizeMedicationStock(row.stock),
    stockAsOfDate: row.stock_as_of_date || today,
    buyReminder: row.buy_reminder !== 0,
    buyLeadDays: normalizeBuyLeadDays(row.buy_lead_days),
    isActive: row.is_active === 1,
    sortOrder: row.sort_order,
    createdAt: row.created_at,
    updatedAt: row.updated_at,
  }
  return Object.assign(stored, {
    stock: stored.stockTracking ? calculateMedicationStockOnDate(stored, today) : stored.stock,
    plannedPills: totalDoseForDate(stored, today),
    isActiveToday: isMedActiveOnDate(stored, today),
    isOver: isPlanOver(stored, today),
  })
}

function readDayTable(text: string | null) {
  const rows = parseStoredList(text)
  if (rows.length === 0) return null
  return rows.map((row) => (Array.isArray(row) ? row.map(Number) : []))
}

const isWeekday = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 0 && Number(value) <= 6
