import {
  type DoseSchedule,
  hasOwnDays,
  newDoseSchedule,
  readDoseSchedule,
  writeDoseSchedule,
} from '@/medications/editor/dose-schedule'
import type { Medication, MedicationInput } from '@/medications/medication'
import { MED_COLORS } from '@/medications/medication-colours'
import { isTakenWeekly } from '@/medications/names/weekly-medicines'
import { readRhythm } from '@/medications/schedule'
import {
  calculateMedicationStockEstimate,
  DEFAULT_BUY_LEAD_DAYS,
  DEFAULT_MEDICATION_STOCK,
  type MedicationStockEstimate,
} from '@/medications/stock'
import { random } from '@/platform/random'
import { dayNumber } from '@/store/calendar-days'
import { changesSince } from '@/store/changes-since'
import { todayISO } from '@/store/ids-and-times'

/** A plan as the person fills it in. */
export interface MedicationForm extends DoseSchedule {
  name: string
  strength: string
  reminder: boolean
  startDate: string
  hasEndDate: boolean
  /** Kept while the end is switched off; empty until one was chosen. */
  endDate: string
  colorKey: string
  recordNoteEnabled: boolean
  stockTracking: boolean
  stock: number
  buyReminder: boolean
  buyLeadDays: number
}

export function newMedicationForm(): MedicationForm {
  return {
    ...newDoseSchedule,
    name: '',
    strength: '',
    reminder: false,
    startDate: todayISO(),
    hasEndDate: false,
    endDate: '',
    colorKey: MED_COLORS[Math.floor(random.fraction() * MED_COLORS.length)]!.key,
    recordNoteEnabled: true,
    stockTracking: true,
    stock: DEFAULT_MEDICATION_STOCK,
    buyReminder: true,
    buyLeadDays: DEFAULT_BUY_LEAD_DAYS,
  }
}

export function readMedicationForm(plan: Medication): MedicationForm {
  return {
    ...readDoseSchedule(plan),
    name: plan.name,
    strength: plan.strength ?? '',
    reminder: plan.reminder,
    startDate: plan.startDate,
    hasEndDate: plan.endDate !== null,
    endDate: plan.endDate ?? '',
    colorKey: plan.colorKey,
    recordNoteEnabled: plan.recordNoteEnabled,
    stockTracking: plan.stockTracking,
    stock: plan.stock,
    buyReminder: plan.buyReminder,
    buyLeadDays: plan.buyLeadDays,
  }
}

export function writeMedicationForm(form: MedicationForm): MedicationInput & { name: string } {
  return {
    ...writeDoseSchedule(form),
    name: form.name.trim(),
    strength: form.strength.trim() || null,
    reminder: form.reminder,
    startDate: form.startDate,
    endDate: form.hasEndDate ? form.endDate : null,
    colorKey: form.colorKey,
    recordNoteEnabled: form.shape === 'syringe' && form.recordNoteEnabled,
    stockTracking: form.stockTracking,
    stock: form.stock,
    buyReminder: remindsToBuy(form),
    buyLeadDays: form.buyLeadDays,
  }
}

/** What the person has changed in the form of a stored plan. When and how much of it is taken changes as one. */
export function findMedicationChanges(stored: MedicationForm, form: MedicationForm) {
  const schedule = Object.keys(writeDoseSchedule(form)) as (keyof MedicationInput)[]
  const written = writeMedicationForm(form)
  const changes = changesSince(writeMedicationForm(stored), written, schedule)
  // Without the stock or the syringe that they are about, both are written as off, whatever the record holds.
  for (const name of ['buyReminder', 'recordNoteEnabled'] as const)
    if (form[name] !== stored[name]) changes[name] = written[name]
  return changes
}

export const remindsToBuy = ({ stockTracking, buyReminder }: MedicationForm) =>
  stockTracking && buyReminder

/** What the person still has to fill in or to correct, as the words of an alert. */
export function findFormProblem(form: MedicationForm): [title: string, message?: string] | null {
  const { name, freqMode, weekdays, startDate, hasEndDate, endDate } = form
  if (!name.trim()) return ['请填写药物名称']
  if (freqMode === 'weekly' && weekdays.length === 0)
    return ['请选择服药星期', '每周用药至少需要选择一天。']
  if (hasEndDate && !endDate) return ['请选择结束日期']
  if (hasEndDate && endDate < startDate) return ['结束日期不能早于开始日期']
  return null
}

/** Whether a medicine that is taken on one day a week would be due on more. */
export function isDueTooOften(form: MedicationForm) {
  const { name, cycle, startDate } = form
  const isDue = readRhythm({ ...form, cycleOn: cycle.on, cycleOff: cycle.off })
  const firstWeek = Array.from({ length: 7 }, (_, day) => dayNumber(startDate) + day)
  return isTakenWeekly(name) && firstWeek.filter(isDue).length > 1
}

export function estimateStock(form: MedicationForm): MedicationStockEstimate {
  const { cycle, doseAmounts, hasEndDate, endDate, dayDoses } = form
  return calculateMedicationStockEstimate({
    ...form,
    cycleOn: cycle.on,
    cycleOff: cycle.off,
    pillsPerTime: doseAmounts[0]!,
    dayDoses: hasOwnDays(form) ? dayDoses : null,
    endDate: hasEndDate && endDate ? endDate : null,
  })
}

/** How a medicine is counted and what one does with it. */
export function wordsOf({ shape }: Pick<MedicationForm, 'shape'>) {
  return shape === 'syringe' ? { unit: '支', verb: '用' } : { unit: '片', verb: '吃' }
}
