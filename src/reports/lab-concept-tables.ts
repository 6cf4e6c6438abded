import { compareTexts } from '@/indicators/collation'
import { normalizeValueKind, type ValueKind } from '@/indicators/value-kinds'
import type { Sql } from '@/platform/database.types'
import { newId } from '@/store/ids-and-times'
import { readRows, type RecordTable, writeRows } from '@/user-metrics/repository-tables'

/** A lab quantity of the person's own: what reports print without a trend of a built-in indicator. */
export interface UserLabConcept {
  id: string
  serverConceptId: string | null
  displayName: string
  normalizedName: string
  standardUnitRaw: string | null
  specimenHint: string | null
  valueKind: ValueKind
  /** As of `SnapshotValueClassification`. */
  statusScale: string | null
  /** The built-in indicator that the concept stands beside, by the service's id and by its key. */
  linkedIndicatorId: string | null
  linkedIndicatorKey: string | null
  matchSource: string | null
  matchReason: string | null
  isArchived: boolean
  createdAt: string
  updatedAt: string
}

export const LAB_CONCEPTS: RecordTable<UserLabConcept> = {
  name: 'user_lab_concepts',
  fields: {
    id: 'keeps',
    serverConceptId: 'changes',
    displayName: 'changes',
    normalizedName: 'changes',
    standardUnitRaw: 'changes',
    specimenHint: 'changes',
    valueKind: 'changes',
    statusScale: 'changes',
    linkedIndicatorId: 'changes',
    linkedIndicatorKey: 'changes',
    matchSource: 'changes',
    matchReason: 'changes',
    isArchived: 'changes',
    createdAt: 'keeps',
    updatedAt: 'changes',
  },
  read: (stored) =>
    Object.assign(stored, {
      valueKind: normalizeValueKind(stored.valueKind),
      isArchived: stored.isArchived === 1,
    }),
}

/** Says that lines printed in such a way are results of the concept. */
export interface UserLabConceptAlias {
  id: string
  /** The service's id of it. */
  serverMappingId: string | null
  conceptId: string
  matchKey: string
  normalizedAlias: string
  specimenFamily: string | null
  valueKind: ValueKind
  unitKey: string | null
  hospitalName: string | null
  reportType: string | null
  sectionNameRaw: string | null
  methodRaw: string | null
  source: string
  reason: string | null
  createdAt: string
  updatedAt: string
}

export const LAB_CONCEPT_ALIASES: RecordTable<UserLabConceptAlias> = {
  name: 'user_lab_concept_aliases',
  key: 'match_key',
  fields: {
    id: 'keeps',
    serverMappingId: 'changes unless null',
    conceptId: 'changes',
    matchKey: 'keeps',
    normalizedAlias: 'changes',
    specimenFamily: 'changes',
    valueKind: 'changes',
    unitKey: 'changes',
    hospitalName: 'changes',
    reportType: 'changes',
    sectionNameRaw: 'changes',
    methodRaw: 'changes',
    source: 'changes',
    reason: 'changes',
    createdAt: 'keeps',
    updatedAt: 'changes',
  },
  read: (stored) => Object.assign(stored, { valueKind: normalizeValueKind(stored.valueKind) }),
}

/** The oldest that fits is the one that results go to. */
export async function readOldestFirst<Row extends { createdAt: string }>(
  tx: Sql,
  table: RecordTable<Row>,
) {
  const rows = await readRows(tx, table)
  return rows.sort((one, other) => compareTexts(one.createdAt, other.createdAt))
}

/** An alias as the service tells it, by its own id. */
export type ServerLabConceptAlias = Omit<UserLabConceptAlias, 'serverMappingId' | 'conceptId'>

export async function writeServerAlias(tx: Sql, alias: ServerLabConceptAlias, conceptId: string) {
  // The service may have given it another match key since.
  await tx.run(
    `UPDATE user_lab_concept_aliases SET server_mapping_id = NULL
      WHERE server_mapping_id = ? AND match_key <> ?`,
    [alias.id, alias.matchKey],
  )
  await writeRows(tx, LAB_CONCEPT_ALIASES, [
    { ...alias, id: newId(), serverMappingId: alias.id, conceptId },
  ])
}
