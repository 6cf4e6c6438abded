import { files } from '@/platform/files'
import { holdsFile, imageExtension } from '@/reports/papers/image-files'
import { queueMemberReportImageDeletion } from '@/reports/papers/member-images'
import { deleteLocalImageIfUnreferenced } from '@/reports/papers/unreferenced-images'
import { normalizeReportDateInput } from '@/reports/report-values'
import { captureAccountSession } from '@/store/account-session'
import { changesSince } from '@/store/changes-since'
import { withCloudBackupDeletionIntent } from '@/store/deletion-intents'
import { newId, nowISO, todayISO } from '@/store/ids-and-times'
import { getDb } from '@/store/local-db'
import { changeRecord } from '@/store/record-change'

/** A photo that was put by unread, with what the person wrote about it. The photo never leaves the phone. */
export interface LocalImageArchive {
  id: string
  /** Empty where the archive came from another phone or a backup. */
  imageUri: string
  /** "YYYY-MM-DD" */
  archiveDate: string
  /** "HH:MM" */
  archiveTime: string | null
  sourceKind: 'stitched_screenshot' | null
  hospitalName: string
  departmentName: string | null
  doctorName: string | null
  createdAt: string
  updatedAt: string
}

/** What the person says about the photo, as typed. */
export interface ImageArchiveFacts {
  archiveDate: string
  archiveTime?: string | null
  sourceKind?: string | null
  hospitalName: string
  departmentName?: string | null
  doctorName?: string | null
}

const ARCHIVES = `
  SELECT id, image_uri AS imageUri, archive_date AS archiveDate, archive_time AS archiveTime,
      iif(source_kind = 'stitched_screenshot', source_kind, NULL) AS sourceKind,
      hospital_name AS hospitalName, department_name AS departmentName, doctor_name AS doctorName,
      created_at AS createdAt, updated_at AS updatedAt
    FROM local_image_archives`

/** Newest first. */
export async function listLocalImageArchives() {
  const db = await getDb()
  return db.all<LocalImageArchive>(
    `${ARCHIVES} ORDER BY archive_date DESC, ifnull(archive_time, '') DESC, created_at DESC`,
  )
}

export async function getLocalImageArchive(id: string) {
  const db = await getDb()
  return db.first<LocalImageArchive>(`${ARCHIVES} WHERE id = ?`, [id])
}

/** The hospitals of the latest papers, for the person to choose from. */
export async function listRecentArchiveHospitals(limit = 3) {
  const db = await getDb()
  const hospitals = await db.all<{ name: string }>(
    `SELECT name
      FROM (
        SELECT hospital_name AS name, coalesce(report_date, created_at) AS time FROM lab_reports
        UNION ALL
        SELECT hospital_name, coalesce(visit_date, created_at) FROM medical_records
        UNION ALL
        SELECT hospital_name, archive_date FROM local_image_archives
      )
      WHERE trim(name) <> ''
      GROUP BY name
      ORDER BY max(time) DESC
      LIMIT ?`,
    [Math.min(Math.max(limit, 1), 10)],
  )
  return hospitals.map(({ name }) => name)
}

/** Keeps a copy of the image; the file at `sourceUri` stays the caller's. */
export async function createLocalImageArchive({
  sourceUri,
  ...facts
}: ImageArchiveFacts & { sourceUri: string }): Promise<LocalImageArchive> {
  const session = captureAccountSession()
  const validated = validateFacts(facts)
  const id = `local-archive-${newId()}`
  const extension = imageExtension(sourceUri).toLowerCase()
  const imageUri = `${files.documentDirectory}local-image-archives/${id}.${extension}`
  if (!(await holdsFile(sourceUri))) throw new Error('LOCAL_IMAGE_ARCHIVE_IMAGE_UNREADABLE')
  try {
    await files.copy(sourceUri, imageUri)
    if (!(await holdsFile(imageUri))) throw new Error('LOCAL_IMAGE_ARCHIVE_IMAGE_COPY_FAILED')
    const now = nowISO()
    const archive = { id, imageUri, ...validated, createdAt: now, updatedAt: now }
    await changeRecord(session, (tx) =>
      tx.run(
        `INSERT INTO local_image_archives (id, image_uri, archive_date, archive_time, source_kind,
            hospital_name, department_name, doctor_name, created_at, updated_at)
          VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
        Object.values(archive),
      ),
    )
    return archive
  } catch (error) {
    await files.remove(imageUri).catch(() => {
      // The failure that led here says more.
    })
    throw error
  }
}

/** Writes what differs from the facts as the person found them, if those are given. */
export async function updateLocalImageArchive(
  id: string,
  facts: ImageArchiveFacts,
  found?: ImageArchiveFacts,
) {
  return changeRecord(captureAccountSession(), async (tx) => {
    const stored = await tx.first<LocalImageArchive>(`${ARCHIVES} WHERE id = ?`, [id])
    if (!stored) throw new Error('LOCAL_IMAGE_ARCHIVE_NOT_FOUND')
    const validated = validateFacts(found ? { ...stored, ...changesSince(found, facts) } : facts)
    await tx.run(
      `UPDATE local_image_archives
        SET archive_date = ?, archive_time = ?, source_kind = ?, hospital_name = ?,
          department_name = ?, doctor_name = ?, updated_at = ?
        WHERE id = ?`,
      [...Object.values(validated), nowISO(), id],
    )
    return (await tx.first<LocalImageArchive>(`${ARCHIVES} WHERE id = ?`, [id]))!
  })
}

/** Deletes the archive with its photo, also where the service may have a copy. */
export async function deleteLocalImageArchive(id: string) {
  const session = captureAccountSession()
  await withCloudBackupDeletionIntent(session.userId, 'local_image_archive', id, async () => {
    const deleted = await changeRecord(session, (tx) =>
      tx.first<{ imageUri: string }>(
        'DELETE FROM local_image_archives WHERE id = ? RETURNING image_uri AS imageUri',
        [id],
      ),
    )
    if (!deleted) throw new Error('LOCAL_IMAGE_ARCHIVE_NOT_FOUND')
    await deleteLocalImageIfUnreferenced(deleted.imageUri, session.userId)
  })
  await queueMemberReportImageDeletion(`local-archive:${id}`)
}

/** Gives the facts as they are stored, in the order of their columns. */
function validateFacts(facts: ImageArchiveFacts) {
  const { archiveDate } = facts
  if (!archiveDate || normalizeReportDateInput(archiveDate) !== archiveDate) {
    throw new Error('LOCAL_IMAGE_ARCHIVE_DATE_INVALID')
  }
  if (archiveDate > todayISO()) throw new Error('LOCAL_IMAGE_ARCHIVE_DATE_IN_FUTURE')
  const archiveTime = facts.archiveTime?.trim() || null
  if (archiveTime && !/^([01]\d|2[0-3]):[0-5]\d$/.test(archiveTime)) {
    throw new Error('LOCAL_IMAGE_ARCHIVE_TIME_INVALID')
  }
  const sourceKind = facts.sourceKind?.trim() || null
  if (sourceKind !== null && sourceKind !== 'stitched_screenshot') {
    throw new Error('LOCAL_IMAGE_ARCHIVE_SOURCE_KIND_INVALID')
  }
  const hospitalName = facts.hospitalName.trim()
  if (!hospitalName) throw new Error('LOCAL_IMAGE_ARCHIVE_HOSPITAL_REQUIRED')
  return {
    archiveDate,
    archiveTime,
    sourceKind,
    hospitalName,
    departmentName: facts.departmentName?.trim() || null,
    doctorName: facts.doctorName?.trim() || null,
  } as const
}
