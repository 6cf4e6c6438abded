import { extractionApi } from '@/capture/upload-api'
import type { LabReportHeader } from '@/results/lab-report-data'

const WAIT_MS = 2000

/** Runs the step until it gives true, two seconds after the last one. One that fails is tried again. */
export function repeatUntilDone(step: (isLive: () => boolean) => Promise<boolean>) {
  let isLive = true
  let timer: ReturnType<typeof setTimeout> | undefined

  async function run() {
    const isDone = await step(() => isLive).catch(() => false)
    if (isLive && !isDone) timer = setTimeout(run, WAIT_MS)
  }
  void run()
  return function stop() {
    isLive = false
    clearTimeout(timer)
  }
}

/** What a photo turned out to be that was sent in as a lab report. */
export interface ReportConversion {
  kind: 'medical-record' | 'medical-document'
  id: string
}

interface PollOperations {
  current: () => boolean
  update: (report: LabReportHeader) => void
  /** Takes hold of the document, and gives its id on this phone. */
  archiveDocument: (id: string) => Promise<string>
  convert: (conversion: ReportConversion) => void
  refreshItems: () => Promise<void>
}

/** Follows what the service now says of a report that it reads. */
export async function applyReportPoll(report: LabReportHeader, operations: PollOperations) {
  const { current, update, archiveDocument, convert, refreshItems } = operations
  if (!current()) return
  update(report)
  const { status, linkedMedicalRecordId, linkedMedicalDocumentId } = report
  if (status === 'medical_record' && typeof linkedMedicalRecordId === 'string') {
    convert({ kind: 'medical-record', id: linkedMedicalRecordId })
  } else if (status === 'medical_document' && typeof linkedMedicalDocumentId === 'string') {
    const id = await archiveDocument(linkedMedicalDocumentId)
    if (current()) convert({ kind: 'medical-document', id })
  } else if (status !== 'processing') {
    await refreshItems()
  }
}

/** Has the service read the report once more, and waits until it has. */
export async function readReportAgain(id: string, isWanted: () => boolean) {
  let { data: reading } = await extractionApi.trigger(id)
  while (reading.extraction?.status === 'processing' && isWanted()) {
    await new Promise((done) => setTimeout(done, WAIT_MS))
    // Without an answer the same is asked again.
    reading = await extractionApi.get(id).then(
      ({ data }) => data,
      () => reading,
    )
  }
  return reading
}
