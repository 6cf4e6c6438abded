import type { SampleRow } from '@/dev-seed/sample-rows'

export interface SampleMedication {
  id: string
  name: string
  strength: string
  pills: number
  times: readonly string[]
  reminds: boolean
  since: string
  colour: string
  shape: 'round' | 'oblong' | 'capsule'
}

/** A medicine that is taken every day, without an end. */
export function dailyMedicationRow(
  medication: SampleMedication,
  sortOrder: number,
  now: string,
): SampleRow {
  return {
    id: medication.id,
    name: medication.name,
    strength: medication.strength,
    pills_per_time: medication.pills,
    freq_mode: 'daily',
    weekdays: '[]',
    dose_count: medication.times.length,
    times: JSON.stringify(medication.times),
    reminder: Number(medication.reminds),
    start_date: medication.since,
    color_key: medication.colour,
    shape: medication.shape,
    is_active: 1,
    sort_order: sortOrder,
    created_at: now,
    updated_at: now,
  }
}
