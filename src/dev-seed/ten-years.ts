import { writeNewRows } from '@/dev-seed/sample-rows'
import {
  ownSignalRows,
  signalEntryRows,
  signalPreferenceRows,
} from '@/dev-seed/ten-years/body-signals'
import { checkInRows } from '@/dev-seed/ten-years/check-ins'
import { drawPaper } from '@/dev-seed/ten-years/drawn-paper'
import { handRecordRows } from '@/dev-seed/ten-years/hand-records'
import { makeLabReports } from '@/dev-seed/ten-years/lab-reports'
import { tellLifeCourse } from '@/dev-seed/ten-years/life-course'
import { medicationRows } from '@/dev-seed/ten-years/medicines'
import { createReportSaver, savePaper } from '@/dev-seed/ten-years/paper-saving'
import { makeMedicalDocuments, makeMedicalRecords } from '@/dev-seed/ten-years/papers'
import { files } from '@/platform/files'
import { captureAccountSession } from '@/store/account-session'
import { todayISO } from '@/store/ids-and-times'
import { changeRecord } from '@/store/record-change'

/**
 * Fills the record with an invented life with lupus, from ten years ago until today. People, hospitals and
 * results are made up, and no text is meant as advice. The same day gives the same life.
 */
export async function seedTenYears() {
  const session = captureAccountSession()
  const life = tellLifeCourse(todayISO())
  const picturesOf = (folder: string) => `${files.documentDirectory}${folder}/${session.userId}/`
  const byHand = handRecordRows(life, picturesOf('manual-timeline-records'))

  await changeRecord(session, async (tx) => {
    if (await tx.first('SELECT 1 FROM lab_reports')) throw new Error('RECORD_NOT_EMPTY')
    await writeNewRows(tx, 'medications', medicationRows(life))
    await writeNewRows(tx, 'custom_body_signals', ownSignalRows(life))
    await writeNewRows(tx, 'body_signal_preferences', signalPreferenceRows(life))
    await writeNewRows(tx, 'body_signal_entries', signalEntryRows(life))
    await writeNewRows(tx, 'daily_checkins', checkInRows(life))
    await writeNewRows(tx, 'manual_timeline_records', byHand.records)
    await writeNewRows(tx, 'manual_timeline_medications', byHand.medications)
    await writeNewRows(tx, 'manual_timeline_attachments', byHand.attachments)
  })

  const reports = makeLabReports(life)
  const records = makeMedicalRecords(life)
  const documents = makeMedicalDocuments(life)
  // Some papers come without their picture, as after a move to another phone.
  const photographed = new Set([
    ...reports.filter((_, position) => position % 14 === 0).map(({ report }) => report.id),
    ...records.filter((_, position) => position % 3 === 0).map(({ id }) => id),
    ...documents.filter((_, position) => position % 2 === 0).map(({ id }) => id),
  ])
  const pictureOf = (id: string) => `${picturesOf('local-material-images')}${id}.png`
  const pictures = [
    ...byHand.attachments.map((row) => row.image_uri),
    ...[...photographed].map(pictureOf),
  ]
  await Promise.all(pictures.map((uri) => files.writeBytes(uri, drawPaper(uri))))

  const imageOf = (id: string) => (photographed.has(id) ? pictureOf(id) : null)
  const saveReport = createReportSaver(session)
  for (const report of reports) await saveReport(report, imageOf(report.report.id))
  for (const data of records) {
    await savePaper(session, { kind: 'medical_record', sourceId: data.id, data }, imageOf(data.id))
  }
  for (const data of documents) {
    await savePaper(
      session,
      { kind: 'medical_document', sourceId: data.id, data },
      imageOf(data.id),
    )
  }

  // The service never had these papers, so there is nothing to tell it and nothing to fetch.
  await changeRecord(session, (tx) =>
    tx.run("DELETE FROM local_material_jobs WHERE source_id LIKE 'ten-years-%'"),
  )
}
