import { compareTexts } from '@/indicators/collation'
import type { Sql } from '@/platform/database.types'
import { changesSince } from '@/store/changes-since'
import { withCloudBackupDeletionIntent } from '@/store/deletion-intents'
import { localISODate, newId, nowISO } from '@/store/ids-and-times'
import { getCurrentUserId, getDb } from '@/store/local-db'
import { mergeNotes } from '@/store/merge-edits'
import {
  type ManualMetricEntryInput,
  prepareManualMetricEntryValues,
} from '@/user-metrics/manual-metric-values'
import type { ManualMetricEntry } from '@/user-metrics/records'
import {
  insertRows,
  MANUAL_ENTRIES,
  METRICS,
  readRows,
  writeRows,
} from '@/user-metrics/repository-tables'
import { resolveActiveMetricId } from '@/user-metrics/snapshot-queries'

export async function addManualMetricEntry(
  input: ManualMetricEntryInput,
): Promise<ManualMetricEntry> {
  const db = await getDb()
  return db.transaction(async (tx) => {
    const now = nowISO()
    const entry = {
      id: `manual-metric-${newId()}`,
      metricId: input.metricId,
      ...(await prepareValues(tx, input)),
      createdAt: now,
      updatedAt: now,
    }
    await insertRows(tx, MANUAL_ENTRIES, [entry])
    return entry
  })
}

/** Of a result nothing can change alone, nor of where it comes from. */
const UNITS: (keyof ManualMetricEntryInput)[][] = [
  ['inputKind', 'resultRaw', 'normalizedValue', 'normalizedUnit', 'referenceLow', 'referenceHigh'],
  ['sourceKind', 'hospitalName', 'doctorName', 'departmentName', 'note'],
]

/** Writes what differs from the value as the person found it, if that is given. */
export async function updateManualMetricEntry(
  id: string,
  input: ManualMetricEntryInput,
  found?: ManualMetricEntryInput,
): Promise<ManualMetricEntry> {
  const db = await getDb()
  return db.transaction(async (tx) => {
    const [stored] = await readRows(tx, MANUAL_ENTRIES, [id])
    if (!stored) throw new Error('MANUAL_METRIC_ENTRY_NOT_FOUND')
    const metrics = await readRows(tx, METRICS)
    if (resolveActiveMetricId({ metrics }, stored.metricId) !== input.metricId) {
      throw new Error('MANUAL_METRIC_TARGET_MISMATCH')
    }
    const observedDate = localISODate(new Date(stored.observedAt))
    const edited = found
      ? {
          ...stored,
          observedDate,
          ...changesSince(found, input, ...UNITS),
          note: mergeNotes(found.note, stored.note, input.note),
          metricId: input.metricId,
        }
      : input
    const entry = { ...stored, ...(await prepareValues(tx, edited)), updatedAt: nowISO() }
    // In another time zone the same day begins at another moment, which may be the day before at home.
    if (edited.observedDate === observedDate) entry.observedAt = stored.observedAt
    await writeRows(tx, MANUAL_ENTRIES, [entry])
    return entry
  })
}

async function prepareValues(tx: Sql, input: ManualMetricEntryInput) {
  const [metric] = await readRows(tx, METRICS, [input.metricId])
  if (metric?.state !== 'active') throw new Error('MANUAL_METRIC_TARGET_NOT_FOUND')
  const { inputKind, sourceKind } = input
  return { inputKind, sourceKind, ...prepareManualMetricEntryValues(input, metric.valueKind) }
}

export async function deleteManualMetricEntry(id: string) {
  await withCloudBackupDeletionIntent(getCurrentUserId(), 'manual_metric_entry', id, async () => {
    const db = await getDb()
    const { changes } = await db.run('DELETE FROM manual_metric_entries WHERE id = ?', [id])
    if (changes === 0) throw new Error('MANUAL_METRIC_ENTRY_NOT_FOUND')
  })
}

/** The typed-in values that the series draws, those of series merged into it included; the latest first. */
export async function listManualMetricEntries(metricId: string): Promise<ManualMetricEntry[]> {
  const db = await getDb()
  const metrics = await readRows(db, METRICS)
  const entries = await readRows(db, MANUAL_ENTRIES)
  return entries
    .filter((entry) => resolveActiveMetricId({ metrics }, entry.metricId) === metricId)
    .sort(
      (a, b) => compareTexts(b.observedAt, a.observedAt) || compareTexts(b.createdAt, a.createdAt),
    )
}

/** The hospitals that the person went to last, to choose from. */
export async function listRecentManualMetricHospitals(limit = 3): Promise<string[]> {
  const db = await getDb()
  const hospitals = await db.all<{ name: string }>(
    `WITH visits(name, day) AS (
        SELECT hospital_name, coalesce(report_date, created_at) FROM lab_reports
        UNION ALL
        SELECT hospital_name, coalesce(visit_date, created_at) FROM medical_records
        UNION ALL
        SELECT hospital_name, observed_at FROM manual_metric_entries
        WHERE source_kind = 'manual_hospital')
      SELECT name FROM visits WHERE trim(name) <> ''
      GROUP BY name ORDER BY max(day) DESC LIMIT ?`,
    [Math.min(Math.max(limit, 1), 10)],
  )
  return hospitals.map(({ name }) => name)
}
