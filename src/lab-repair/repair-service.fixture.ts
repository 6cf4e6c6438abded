import { vi } from 'vitest'
import { RequestFailure } from '@/account/api-client'
import type {
  LabHistoryRepairActiveStatus,
  LabHistoryRepairApi,
  LabHistoryRepairReportUpload,
  LabHistoryRepairResultItem,
  LabHistoryRepairServerRun,
  LabHistoryRepairUploadItem,
} from '@/lab-repair/lab-history-repair-api'

type Decide = (line: LabHistoryRepairUploadItem) => Partial<LabHistoryRepairResultItem> | null

/** A service in memory, whose every step and failure a test decides. It is ready as soon as the manifest is. */
export function createRepairService() {
  const reports = new Map<string, LabHistoryRepairReportUpload>()
  const service = {
    offer: { canStartNew: true, campaignKey: 'spring' } as LabHistoryRepairActiveStatus,
    run: null as LabHistoryRepairServerRun | null,
    /** What becomes of a line; without an answer it stays as it is. */
    decide: (() => null) as Decide,
    /** Asked before each request is answered. What it throws is the answer; a "lost" one never arrives. */
    onRequest: vi.fn<(request: keyof LabHistoryRepairApi) => unknown>(),
    requests: () => service.onRequest.mock.calls.map(([request]) => request),
  }
  const change = (changes: Partial<LabHistoryRepairServerRun>) => {
    service.run = { ...service.run!, ...changes }
    return service.run
  }

  const answers: LabHistoryRepairApi = {
    active: async () => (service.run ? { run: service.run } : service.offer),
    recordOfferView: async () => null,
    async create(clientRunId, { totalReports }) {
      if (service.run?.clientRunId === clientRunId) return service.run
      service.run = newRun(clientRunId, totalReports)
      return service.run
    },
    async uploadReport(_id, report) {
      reports.set(report.reportId, report)
      return change({ uploadedReports: reports.size })
    },
    commit: async (_id, manifestHash) =>
      change({ manifestHash, status: 'ready', processedReports: reports.size }),
    status: async () => service.run!,
    async results(_id, after) {
      const page = [...reports.values()].slice(Number(after ?? 0), Number(after ?? 0) + 20)
      const next = Number(after ?? 0) + page.length
      return {
        reports: page.map(({ reportId, inputHash, items }) => ({
          reportId,
          inputHash,
          items: items.map((line) => ({
            itemKey: line.itemKey,
            decision: 'replace' as const,
            coreTrendDecision: 'preserve' as const,
            ...service.decide(line),
          })),
        })),
        nextCursor: next < reports.size ? `${next}` : '',
      }
    },
    ack: async () => change({ status: 'applied' }),
    async noticeAck() {
      service.run = null
      service.offer = {}
    },
    acceptPartial: async () => service.run!,
    async retry(_id, { totalReports = 0 } = {}) {
      reports.clear()
      return change({ status: 'uploading_manifest', uploadedReports: 0, totalReports })
    },
    async abandon() {
      service.run = null
    },
  }
  const names = Object.keys(answers) as (keyof LabHistoryRepairApi)[]
  const api = Object.fromEntries(
    names.map((name) => [
      name,
      async (...binds: never[]) => {
        const fate = await service.onRequest(name)
        const answer = await (answers[name] as (...of: never[]) => unknown)(...binds)
        return fate === 'lost' ? failRequest() : structuredClone(answer)
      },
    ]),
  ) as unknown as LabHistoryRepairApi
  return Object.assign(service, { api, change })
}

function newRun(clientRunId: string, totalReports: number): LabHistoryRepairServerRun {
  return {
    id: `run-of-${clientRunId}`,
    clientRunId,
    totalReports,
    status: 'uploading_manifest',
    processingStage: 'queued',
    uploadedReports: 0,
    processedReports: 0,
    processedBatches: 0,
    totalBatches: 0,
    manifestHash: null,
    lastErrorCode: null,
    completedAt: null,
  }
}

/** How the client tells that a request was refused, or without a status that it never arrived. */
export function failRequest(status?: number): never {
  const config = { method: 'GET', url: '', timeout: 0 } as const
  throw new RequestFailure('', config, status ? { data: null, status, headers: {} } : undefined)
}
