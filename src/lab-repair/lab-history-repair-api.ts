import { accountApiClient } from '@/account/api-client'
import { type Members, readEntries, readEntry, readTexts } from '@/account/received'
import { servicePathOf } from '@/account/service-path'
import { readEmbeddedIndicator } from '@/results/received-report'
import type { EmbeddedIndicator, ReportItem } from '@/results/report-item'
import type { AccountSession } from '@/store/account-session'

export type RepairScope = 'all' | 'preserved'

/** The service's record of a repair. What is optional may be missing in its answers. */
export interface LabHistoryRepairServerRun {
  id: string
  /** As the phone that began the repair has named it. */
  clientRunId: string
  status:
    | 'uploading_manifest'
    | 'queued'
    | 'processing'
    | 'ready'
    | 'failed'
    | 'applied'
    /** Ended without a change. */
    | 'closed_unmodified'
    | 'abandoned'
    | 'superseded'
  processingStage: 'queued' | 'primary' | 'verification' | 'finalizing' | 'ready' | 'retry_wait'
  uploadedReports: number
  processedReports: number
  totalReports: number
  processedBatches: number
  totalBatches: number
  /** Reports that stay as they were. */
  preservedReports?: number
  manifestHash: string | null
  lastErrorCode: string | null
  nextRetryAt?: string | null
  automaticRetryRound?: number
  manualRetryCount?: number
  campaignKey?: string
  repairScope?: RepairScope
  supportState?: string
  supportRetentionExpiresAt?: string
  completedAt: string | null
  /** The reports that the run must cover; none mean all. */
  targetReportIds?: readonly string[]
}

/** The repair under way, or what the service offers while there is none. */
export interface LabHistoryRepairActiveStatus {
  run?: LabHistoryRepairServerRun | null
  canStartNew?: boolean
  enabled?: boolean
  campaignKey?: string
  repairScope?: RepairScope
  targetReportIds?: readonly string[]
}

/** Members in the order in which they are hashed; one that is missing isn't sent. */
export interface LabHistoryRepairUploadItem {
  itemKey: string
  rawName: string
  rawAbbreviation?: string | null
  resultRaw?: string | null
  resultNumeric?: number | null
  componentKind: ReportItem['componentKind']
  unitRaw?: string | null
  referenceRangeRaw?: string | null
  flagRaw?: string | null
  specimenHint?: string | null
  sectionNameRaw?: string | null
  methodRaw?: string | null
  patternRaw: string | null
  oldIndicatorId?: string | null
  oldIndicatorProjectKey: string | null
  oldTrendable: boolean | null
  matchReason: string | null
  /** How the line came onto its trend. */
  assignmentSource: string
  /** Put there by hand. */
  untracked: boolean
  /** Its trend was merged with another one. */
  wasMerged: boolean
}

export interface LabHistoryRepairReportUpload {
  reportId: string
  reportType: string | null
  hospitalName: string | null
  departmentName: string | null
  reportDate: string | null
  items: readonly LabHistoryRepairUploadItem[]
  /** From 0. */
  sortOrder: number
  /** SHA-256 of the members above `sortOrder`. */
  inputHash: string
}

export interface LabHistoryRepairResultItem {
  itemKey: string
  /** Takes the line off any indicator, or gives it the one below. */
  decision: 'clear' | 'replace'
  /** Whether the line's result belongs on the trend of its built-in indicator. */
  coreTrendDecision?: 'include' | 'exclude' | 'preserve'
  indicator?: (EmbeddedIndicator & { id: string }) | null
  matchConfidence?: number | null
  matchReason?: string | null
  componentKind?: ReportItem['componentKind']
  componentConfidence?: number | null
}

export interface LabHistoryRepairResultReport {
  reportId: string
  /** Of the upload that the service worked from. */
  inputHash: string
  items: readonly LabHistoryRepairResultItem[]
}

export interface LabHistoryRepairResultsPage {
  reports: readonly LabHistoryRepairResultReport[]
  /** None on the last page. */
  nextCursor?: string | null
}

interface ManifestSize {
  totalReports: number
  totalItems: number
}

const RUN: Members<LabHistoryRepairServerRun> = {
  texts: ['id', 'clientRunId', 'campaignKey'],
  words: [
    'status',
    'processingStage',
    'manifestHash',
    'lastErrorCode',
    'nextRetryAt',
    'repairScope',
    'supportState',
    'supportRetentionExpiresAt',
    'completedAt',
  ],
  numbers: [
    'uploadedReports',
    'processedReports',
    'totalReports',
    'processedBatches',
    'totalBatches',
    'preservedReports',
    'automaticRetryRound',
    'manualRetryCount',
  ],
}

function readRun(received: unknown): LabHistoryRepairServerRun {
  const run = readEntry(received, RUN)
  return { ...run, targetReportIds: readTexts(run.targetReportIds) }
}

function readOffer(received: unknown): LabHistoryRepairActiveStatus {
  const offer = readEntry<LabHistoryRepairActiveStatus>(received, {
    texts: ['campaignKey'],
    words: ['repairScope'],
    flags: ['canStartNew', 'enabled'],
  })
  const { run, targetReportIds } = offer
  return { ...offer, run: run && readRun(run), targetReportIds: readTexts(targetReportIds) }
}

/** Whether each line has its result is checked against the report itself. */
function readResults(received: unknown): LabHistoryRepairResultsPage {
  const page = readEntry<LabHistoryRepairResultsPage>(received, { texts: ['nextCursor'] })
  const reports = readEntries(page.reports, (entry) => {
    const report = readEntry<LabHistoryRepairResultReport>(entry, {
      texts: ['reportId'],
      words: ['inputHash'],
    })
    return { ...report, items: readEntries(report.items, readResult) }
  })
  return { ...page, reports }
}

function readResult(received: unknown): LabHistoryRepairResultItem {
  const result = readEntry<LabHistoryRepairResultItem>(received, {
    texts: ['itemKey', 'matchReason'],
    words: ['decision', 'coreTrendDecision', 'componentKind'],
    numbers: ['matchConfidence', 'componentConfidence'],
  })
  const { indicator } = result
  return { ...result, ...(indicator && { indicator: readEmbeddedIndicator(indicator) }) }
}

const RESULTS_PER_PAGE = 20

/** The service's side of a repair, for one account: once that has changed, nothing is sent. */
export function labHistoryRepairApi(session: AccountSession) {
  const client = accountApiClient(session)
  const pathOf = (runId: string) => servicePathOf('lab-history-repairs', runId)
  const dataOf = async <Data>(
    response: Promise<{ data: unknown }>,
    read: (data: unknown) => Data,
  ) => read((await response).data)
  const tell = (runId: string, word: string): Promise<unknown> =>
    client.post(`${pathOf(runId)}/${word}`)

  return {
    active: (timeout?: number) =>
      dataOf(client.get('/lab-history-repairs/active', { timeout }), readOffer),
    recordOfferView: (eligibleReportCount: number): Promise<unknown> =>
      client.post('/lab-history-repairs/offer-view', { eligibleReportCount }),
    create: (clientRunId: string, size: ManifestSize) =>
      dataOf(client.post('/lab-history-repairs', { clientRunId, ...size }), readRun),
    uploadReport: (runId: string, report: LabHistoryRepairReportUpload) =>
      dataOf(client.put(`${pathOf(runId)}/reports`, report), readRun),
    commit: (runId: string, manifestHash: string) =>
      dataOf(client.post(`${pathOf(runId)}/commit`, { manifestHash }), readRun),
    status: (runId: string) => dataOf(client.get(pathOf(runId)), readRun),
    results: (runId: string, after?: string) =>
      dataOf(
        client.get(`${pathOf(runId)}/results`, { params: { after, limit: RESULTS_PER_PAGE } }),
        readResults,
      ),
    /** The results are in the record. */
    ack: (runId: string) => tell(runId, 'ack'),
    /** The person has closed the notice about them. */
    noticeAck: (runId: string) => tell(runId, 'notice-ack'),
    /** Asks for the results of a failed run as far as there are any. */
    acceptPartial: (runId: string) =>
      dataOf(client.post(`${pathOf(runId)}/accept-partial`), readRun),
    retry: (runId: string, options: Partial<ManifestSize> & { forceReupload?: boolean } = {}) =>
      dataOf(client.post(`${pathOf(runId)}/retry`, { forceReupload: false, ...options }), readRun),
    abandon: (runId: string) => tell(runId, 'abandon'),
  }
}

export type LabHistoryRepairApi = ReturnType<typeof labHistoryRepairApi>
