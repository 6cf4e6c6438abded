import type { Sql } from '@/platform/database.types'
import { newId } from '@/store/ids-and-times'

export interface MedicationLine {
  id?: string
  name: string
  strength: string | null
  directions: string | null
}

/** Adds the lines to a record in their order, after as many as it has already. */
export async function insertMedicationLines(
  tx: Sql,
  recordId: string,
  lines: readonly MedicationLine[],
  { createdAt, updatedAt }: { createdAt: string; updatedAt: string },
  countBefore = 0,
) {
  const rows = lines.map((line) => ({
    ...line,
    id: line.id ?? `manual-timeline-medication-${newId()}`,
  }))
  await tx.run(
    `INSERT INTO manual_timeline_medications (id, record_id, name, strength, directions, position,
        created_at, updated_at)
      SELECT value ->> 'id', ?, value ->> 'name', value ->> 'strength', value ->> 'directions',
          key + ?, ?, ?
        FROM json_each(?)`,
    [recordId, countBefore, createdAt, updatedAt, JSON.stringify(rows)],
  )
}
