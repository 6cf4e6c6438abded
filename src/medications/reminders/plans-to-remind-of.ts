import type { Medication } from '@/medications/medication'
import { type MedicationRow, readMedication } from '@/medications/medication-row'
import { type PlanDoubt, readPlanDoubt } from '@/medications/plan-doubt'
import { keyValue } from '@/platform/key-value'
import { type AccountSession, assertAccountSession } from '@/store/account-session'
import { todayISO } from '@/store/ids-and-times'
import { getDb } from '@/store/local-db'
import { parseStoredList } from '@/store/stored-json'

/** A second copy of each account's plans, which damage to the record doesn't reach. */
const COPY = 'reminded_plans_v1:'

/** The plans of the record, and those that damage has taken from it. */
export async function readPlansToRemindOf(session: AccountSession): Promise<Medication[]> {
  const db = await getDb()
  const doubt = await readPlanDoubt(db)
  const rows = await db.all<MedicationRow>(
    'SELECT * FROM medications ORDER BY sort_order, created_at, id',
  )
  const key = COPY + session.userId
  const copy = await keyValue.get(key)
  assertAccountSession(session)

  const lost =
    doubt.unread.length > 0 ? listLost(rows, parseStoredList(copy) as MedicationRow[], doubt) : []
  const plans = [
    ...rows.filter((row) => row.is_active && lost.every(({ id }) => id !== row.id)),
    ...lost,
  ]
  const text = JSON.stringify(plans)
  if (text !== copy) {
    await keyValue.set(key, text).catch(() => {
      // A phone without room for the copy reminds all the same.
    })
  }
  const today = todayISO()
  return plans.map((row) => readMedication(row, today))
}

/** They go on as they were, unless the person has entered them anew. */
function listLost(
  rows: readonly MedicationRow[],
  copied: readonly MedicationRow[],
  { outdated, reminder }: PlanDoubt,
) {
  const present = rows.filter(({ id }) => !outdated.includes(id))
  const added = present.filter((row) => row.is_active && copied.every(({ id }) => id !== row.id))
  return copied
    .filter(({ id }) => present.every((row) => row.id !== id))
    .filter(({ name }) => added.every((row) => row.name !== name))
    .map((row) => ({ ...row, reminder: Number(reminder ?? row.reminder) }))
}
