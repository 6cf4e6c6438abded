import { writeNewRows } from '@/dev-seed/sample-rows'
import {
  ownSignalRows,
  signalEntryRows,
  signalPreferenceRows,
} from '@/dev-seed/ten-years/body-signals'
import { checkInRows } from '@/dev-seed/ten-years/check-ins'
import { drawPaper, drawSkin } from '@/dev-seed/ten-years/drawn-pictures'
import { handRecordRows } from '@/dev-seed/ten-years/hand-records'
import { archiveRows, photoRows } from '@/dev-seed/ten-years/kept-pictures'
import { makeLabReports } from '@/dev-seed/ten-years/lab-reports'
import { type LifeCourse, tellLifeCourse } from '@/dev-seed/ten-years/life-course'
import { medicationRows } from '@/dev-seed/ten-years/medicines'
import { createReportSaver, savePaper } from '@/dev-seed/ten-years/paper-saving'
import { makeMedicalDocuments, makeMedicalRecords } from '@/dev-seed/ten-years/papers'
import { files } from '@/platform/files'
import { type AccountSession, captureAccountSession } from '@/store/account-session'
import { todayISO } from '@/store/ids-and-times'
import { changeRecord } from '@/store/record-change'

/**
 * Fills the record with an invented life with lupus, from ten years ago until today. People, hospitals and
 * results are made up, and no text is meant as advice. The same day gives the same life.
 */
export async function seedTenYears() {
  const session = captureAccountSession()
  const life = tellLifeCourse(todayISO())
  await writeOwnNotes(session, life)
  await savePapers(session, life)
}

/** What she told the app herself. */
async function writeOwnNotes(session: AccountSession, life: LifeCourse) {
  const byHand = handRecordRows(life, directoryOf(session, 'manual-timeline-records'))
  const photos = photoRows(life, directoryOf(session, 'daily-record-photos'))
  // All accounts of a phone share that directory.
  const archivesOfUser = `${files.documentDirectory}local-image-archives/${session.userId}-`
  const archives = archiveRows(life, archivesOfUser)

  await changeRecord(session, async (tx) => {
    if (await tx.first('SELECT 1 FROM lab_reports')) throw new Error('RECORD_NOT_EMPTY')
    await writeNewRows(tx, 'medications', medicationRows(life))
    await writeNewRows(tx, 'custom_body_signals', ownSignalRows(life))
    await writeNewRows(tx, 'body_signal_preferences', signalPreferenceRows(life))
    await writeNewRows(tx, 'body_signal_entries', signalEntryRows(life))
    await writeNewRows(tx, 'daily_checkins', checkInRows(life))
    await writeNewRows(tx, 'photos', photos)
    await writeNewRows(tx, 'manual_timeline_records', byHand.records)
    await writeNewRows(tx, 'manual_timeline_medications', byHand.medications)
    await writeNewRows(tx, 'manual_timeline_attachments', byHand.attachments)
    await writeNewRows(tx, 'local_image_archives', archives)
  })
  await drawEach(
    [...byHand.attachments, ...archives].map((row) => row.image_uri),
    drawPaper,
  )
  await drawEach(
    photos.map(({ uri }) => uri),
    drawSkin,
  )
}

/** What the service read and she looked through. */
async function savePapers(session: AccountSession, life: LifeCourse) {
  const reports = makeLabReports(life)
  const records = makeMedicalRecords(life)
  const documents = makeMedicalDocuments(life)
  // Some papers come without their picture, as after a move to another phone.
  const pictures = new Map(
    [
      ...reports.filter((_, position) => position % 14 === 0).map(({ report }) => report.id),
      ...records.filter((_, position) => position % 3 === 0).map(({ id }) => id),
      ...documents.filter((_, position) => position % 2 === 0).map(({ id }) => id),
    ].map((id) => [id, `${directoryOf(session, 'local-material-images')}${id}.png`]),
  )
  await drawEach([...pictures.values()], drawPaper)
  const pictureOf = (id: string) => pictures.get(id) ?? null

  const saveReport = createReportSaver(session)
  for (const data of reports) await saveReport(data, pictureOf(data.report.id))
  for (const data of records) {
    const paper = { kind: 'medical_record', sourceId: data.id, data } as const
    await savePaper(session, paper, pictureOf(data.id))
  }
  for (const data of documents) {
    const paper = { kind: 'medical_document', sourceId: data.id, data } as const
    await savePaper(session, paper, pictureOf(data.id))
  }
  // The service never had these papers, so there is nothing to tell it and nothing to fetch.
  await changeRecord(session, (tx) =>
    tx.run("DELETE FROM local_material_jobs WHERE source_id LIKE 'ten-years-%'"),
  )
}

function directoryOf({ userId }: AccountSession, folder: string) {
  return `${files.documentDirectory}${folder}/${userId}/`
}

/** All at once: a file waits much longer for its storage than for its picture. */
async function drawEach(uris: readonly string[], draw: (seed: string) => Uint8Array) {
  await Promise.all(uris.map((uri) => files.writeBytes(uri, draw(uri))))
}
