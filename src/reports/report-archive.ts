import { specimensCompatible } from '@/indicators/specimens'
import type { ValueKind } from '@/indicators/value-kinds'
import type { Sql } from '@/platform/database.types'
import {
  applyLocalReviewTrendAssignments,
  type ArchiveEvidence,
  placeEvidence,
} from '@/reports/archive-placement'
import type { LocalReportHeader } from '@/reports/line-observation'
import type { LocalObservation } from '@/reports/observation-records'
import {
  insertCoreObservation,
  type PrivateObservation,
  upsertPrivateObservation,
} from '@/reports/observation-rows'
import { changeSavedReports } from '@/reports/report-change'
import { writeReportHeader } from '@/reports/report-writer'
import type { ReportReviewSnapshot } from '@/reports/review-snapshot'
import {
  type AccountSession,
  assertAccountSession,
  captureAccountSession,
} from '@/store/account-session'
import { backfillStableIndicatorKeys, backfillUserMetricGroups } from '@/store/backfills'
import { markCloudBackupAssetsDirty, requestCloudBackupSync } from '@/store/backup-signals'
import { newId, nowISO } from '@/store/ids-and-times'
import { changeRecordNow } from '@/store/record-change'
import { findUnspentId } from '@/store/unspent-ids'
import { addSeries } from '@/user-metrics/grouping-migration'
import {
  runKnownAutoantibodyGroupingMigration,
  runStableIndicatorGroupingMigration,
} from '@/user-metrics/knowledge-project-migration'
import type {
  UserMetric,
  UserMetricConcept,
  UserMetricGroup,
  UserMetricGroupMember,
  UserMetricGroupSeriesLink,
  UserMetricMembership,
  UserMetricRule,
  UserMetricSource,
} from '@/user-metrics/records'
import {
  CONCEPTS,
  GROUP_MEMBERS,
  GROUP_SERIES_LINKS,
  GROUPS,
  insertMissingRow,
  MEMBERSHIPS,
  METRICS,
  readRows,
  type RecordTable,
  RULES,
  SOURCES,
  writeRows,
} from '@/user-metrics/repository-tables'
import { findRow, findRows, idsOf } from '@/user-metrics/row-look-up'
import { resolveActiveTrendAssignmentMetric } from '@/user-metrics/trend-assignment-store'

/** A report that the service has archived, with all that it keeps of the person's own results and trends. */
export interface LabReportArchiveRequest {
  report: Pick<LocalReportHeader, 'serverId'> & Partial<LocalReportHeader>
  coreObservations: readonly LocalObservation[]
  archivePayload: AllLabArchivePayload
  reviewSnapshot?: ReportReviewSnapshot
  accountSession?: AccountSession
  expectedUserId?: string
  /** Names the attempt to save that waits in the outbox for this. */
  clientSaveId?: string
  serverAcknowledged?: boolean
  deferCloudBackupSync?: boolean
}

export interface AllLabArchivePayload {
  schemaVersion: 1
  concepts: readonly ArchivedConcept[]
  mappings: readonly ArchivedMapping[]
  /** `conceptId` is the service's, here and in the mappings. */
  conceptObservations: readonly (PrivateObservation & { conceptId: string })[]
  userMetricConcepts?: readonly UserMetricConcept[]
  userMetrics?: readonly ArchivedMetric[]
  userMetricSources?: readonly UserMetricSource[]
  userMetricRules?: readonly UserMetricRule[]
  userMetricGroups?: readonly UserMetricGroup[]
  userMetricGroupMembers?: readonly UserMetricGroupMember[]
  userMetricGroupSeriesLinks?: readonly UserMetricGroupSeriesLink[]
  userMetricAssignments?: readonly ArchivedAssignment[]
}

interface ArchivedConcept {
  id: string
  displayName: string
  normalizedName: string
  standardUnitRaw: string | null
  specimenHint: string | null
  valueKind: ValueKind
  statusScale: string | null
  linkedIndicatorId: string | null
  createdAt: string
  updatedAt: string
}

/** Says that results with such a signature belong to the concept. */
interface ArchivedMapping {
  id: string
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

type Defaulted =
  | 'conceptId'
  | 'originKind'
  | 'referenceLow'
  | 'referenceHigh'
  | 'linkedIndicatorKey'
type ArchivedMetric = Omit<UserMetric, Defaulted> & Partial<Pick<UserMetric, Defaulted>>

/** Where the service has put a result. */
interface ArchivedAssignment extends Pick<
  UserMetricMembership,
  'sourceKind' | 'sourceObservationId' | 'assignedBy' | 'ruleId'
> {
  userMetricId: string
}

export const EMPTY_ALL_LAB_ARCHIVE_PAYLOAD: Required<AllLabArchivePayload> = {
  schemaVersion: 1,
  concepts: [],
  mappings: [],
  conceptObservations: [],
  userMetricConcepts: [],
  userMetrics: [],
  userMetricSources: [],
  userMetricRules: [],
  userMetricGroups: [],
  userMetricGroupMembers: [],
  userMetricGroupSeriesLinks: [],
  userMetricAssignments: [],
}

/** Writes the report and what came with it, all or nothing. */
export function archiveSavedLabReport(request: LabReportArchiveRequest) {
  return archive(request, changeSavedReports)
}

/** The same for a caller whose turn in the write queue it is. */
export function archiveSavedLabReportUnserialized(request: LabReportArchiveRequest) {
  return archive(request, changeRecordNow)
}

async function archive(request: LabReportArchiveRequest, change: typeof changeRecordNow) {
  const { accountSession = captureAccountSession(), report } = request
  assertAccountSession(accountSession, request.expectedUserId)
  const correctedRuleIds = await change(accountSession, (tx) => writeArchive(tx, request))
  const { userId } = accountSession
  if (report.imageUri) markCloudBackupAssetsDirty(userId, report.imageUri)
  if (!request.deferCloudBackupSync) requestCloudBackupSync(userId)
  return { correctedRuleIds }
}

async function writeArchive(tx: Sql, request: LabReportArchiveRequest) {
  const { report, archivePayload: payload, reviewSnapshot } = request
  const { serverId } = report
  await assertSaveStands(tx, request)
  const kept = await readKeptMemberships(tx, serverId)
  await upsertReport(tx, request)
  await deleteReportObservations(tx, serverId)

  const conceptIds = new Map<string, string>()
  for (const concept of payload.concepts) conceptIds.set(concept.id, await resolveConcept(tx, concept))
  for (const mapping of payload.mappings) {
    const conceptId = conceptIds.get(mapping.conceptId)
    if (conceptId) await upsertMapping(tx, mapping, conceptId)
  }
  const results = [
    ...(await writeCoreResults(tx, request)),
    ...(await writePrivateResults(tx, request, conceptIds)),
  ]
  await upsertUserMetricCatalog(tx, payload, conceptIds)
  const placed = results.map((evidence) => ({
    ...evidence,
    kept: findRow(kept, 'sourceReportItemId', evidence.reportItemId),
  }))
  const correctedRuleIds = await placeEvidence(tx, serverId, placed)

  if (reviewSnapshot) await persistSnapshotIndicatorKeys(tx, serverId, reviewSnapshot)
  await backfillStableIndicatorKeys(tx)
  if (reviewSnapshot) await applyLocalReviewTrendAssignments(tx, serverId, reviewSnapshot)
  await removeOrphanedConcepts(tx)
  await settleSave(tx, request)
  await runKnownAutoantibodyGroupingMigration(tx)
  await runStableIndicatorGroupingMigration(tx)
  return correctedRuleIds
}
