import type { Sql } from '@/platform/database.types'
import { captureAccountSession } from '@/store/account-session'
import { getDb } from '@/store/local-db'
import { changeRecord } from '@/store/record-change'
import type { UserMetricChangeSet } from '@/user-metrics/change-set'
import { reconcileDisplayGroupAnchors } from '@/user-metrics/display-group-store'
import { syncLocalReportMembershipsInTransaction } from '@/user-metrics/membership-write-back'
import type { UserMetricRepositorySnapshot } from '@/user-metrics/records'
import { readSnapshot, snapshotAfter, type SnapshotNeeds } from '@/user-metrics/repository-snapshot'
import {
  CONCEPTS,
  GROUP_MEMBERS,
  GROUP_SERIES_LINKS,
  GROUPS,
  insertRows,
  MANUAL_ENTRIES,
  MEMBERSHIPS,
  METRICS,
  OPERATIONS,
  RULES,
  SOURCES,
  writeRows,
} from '@/user-metrics/repository-tables'
import { remapTrendFavoriteEntries, shareTrendFavorite } from '@/user-metrics/trend-favorite-list'
import { changeStoredFavorites } from '@/user-metrics/trend-favorites'

/** Where the trends are kept: read as a whole, and changed by sets of rows. */
export interface UserMetricRepositoryStore {
  /** Runs the work on a store of its own. What it writes there is kept as a whole or, when it fails, not at all. */
  transaction<Result>(work: (store: UserMetricRepositoryStore) => Promise<Result>): Promise<Result>
  loadSnapshot(needs?: SnapshotNeeds): Promise<UserMetricRepositorySnapshot>
  apply(changes: UserMetricChangeSet): Promise<void>
}

export class SQLiteUserMetricRepositoryStore implements UserMetricRepositoryStore {
  /** What the store is a part of. Without one, each change has a transaction of its own. */
  private readonly tx: Sql | undefined
  /** Kept within a transaction only, where nothing else can write. */
  private known: {
    snapshot: UserMetricRepositorySnapshot
    hasEvidence: boolean
    changeCount: number
  } | null = null

  constructor(tx?: Sql) {
    this.tx = tx
  }

  async transaction<Result>(
    work: (store: UserMetricRepositoryStore) => Promise<Result>,
  ): Promise<Result> {
    if (this.tx) return work(this)
    return changeRecord(captureAccountSession(), (tx) =>
      work(new SQLiteUserMetricRepositoryStore(tx)),
    )
  }

  async loadSnapshot(needs: SnapshotNeeds = {}) {
    if (!this.tx) return readSnapshot(await getDb(), needs)
    // A report that is saved moves its lines one by one: each plan is made over all that was done before.
    const changeCount = await countChanges(this.tx)
    const { evidence: hasEvidence = false } = needs
    const { known } = this
    if (known?.changeCount === changeCount && (known.hasEvidence || !hasEvidence)) {
      return known.snapshot
    }
    const snapshot = await readSnapshot(this.tx, needs)
    this.known = { snapshot, hasEvidence, changeCount }
    return snapshot
  }

  async apply(changes: UserMetricChangeSet): Promise<void> {
    const { tx } = this
    if (!tx) return this.transaction((inside) => inside.apply(changes))
    const before = await this.loadSnapshot()
    const after = snapshotAfter(before, changes)
    // This is a savepoint: a change that fails leaves the rest of a save as it was.
    await tx.transaction(async (step) => {
      await writeChanges(step, changes)
      // Groups that held what was changed as it stood before hold it as it stands now.
      await reconcileDisplayGroupAnchors(step, [before, after])
    })
    const hasEvidence = this.known?.hasEvidence ?? false
    this.known = { snapshot: after, hasEvidence, changeCount: await countChanges(tx) }
  }
}

/** Moves with every row that is written, whoever writes it. */
async function countChanges(db: Sql) {
  const row = await db.first<{ count: number }>('SELECT total_changes() AS count')
  return row!.count
}

async function writeChanges(tx: Sql, changes: UserMetricChangeSet) {
  await writeRows(tx, CONCEPTS, changes.concepts)
  await writeRows(tx, GROUPS, changes.groups)
  await writeRows(tx, GROUP_MEMBERS, changes.groupMembers)
  await writeRows(tx, METRICS, changes.metrics)
  await writeRows(tx, GROUP_SERIES_LINKS, changes.groupSeriesLinks)
  await writeRows(tx, SOURCES, changes.sources)
  await writeRows(tx, MEMBERSHIPS, changes.memberships)
  await writeManualEntries(tx, changes)
  await writeRows(tx, RULES, changes.rules)
  await writeRows(tx, OPERATIONS, changes.operations)
  await moveFavorites(tx, changes)
  await syncLocalReportMembershipsInTransaction(tx, changes.memberships ?? [])
}

async function writeManualEntries(
  db: Sql,
  { manualEntryCreates = [], manualEntries = [], manualEntryDeletes = [] }: UserMetricChangeSet,
) {
  await insertRows(db, MANUAL_ENTRIES, manualEntryCreates)
  if (manualEntries.length > 0) {
    const { changes } = await db.run(
      `UPDATE manual_metric_entries AS entry
        SET metric_id = moved.value ->> 'metricId', updated_at = moved.value ->> 'updatedAt'
        FROM json_each(?) AS moved
        WHERE entry.id = moved.value ->> 'id'`,
      [JSON.stringify(manualEntries)],
    )
    if (changes < manualEntries.length) throw new Error('MANUAL_METRIC_ENTRY_NOT_FOUND')
  }
  if (manualEntryDeletes.length > 0) {
    await db.run('DELETE FROM manual_metric_entries WHERE id IN (SELECT value FROM json_each(?))', [
      JSON.stringify(manualEntryDeletes),
    ])
  }
}

async function moveFavorites(tx: Sql, { favoriteRemap, favoriteShare }: UserMetricChangeSet) {
  if (favoriteRemap) {
    const { oldCanonicalNames, mainCanonicalName, legacyFavorites } = favoriteRemap
    await changeStoredFavorites(
      tx,
      (stored) => remapTrendFavoriteEntries(stored, oldCanonicalNames, mainCanonicalName),
      legacyFavorites,
    )
  }
  if (favoriteShare) {
    const { mainCanonicalName, partCanonicalNames } = favoriteShare
    await changeStoredFavorites(tx, (stored) =>
      shareTrendFavorite(stored, mainCanonicalName, partCanonicalNames),
    )
  }
}
