import { accountApiClient, isRequestFailure } from '@/account/api-client'
import type { SqlBinds } from '@/platform/database.types'
import { digest } from '@/platform/digest'
import { files } from '@/platform/files'
import {
  downloadReportSaveImage,
  fetchReportImagePath,
  reportImageSourcePath,
} from '@/reports/image-download'
import { imageExtension } from '@/reports/image-files'
import {
  enqueueMaterialJob,
  type LocalMaterialJob,
  mutateCurrent,
  removeJob,
  setJobAside,
} from '@/reports/material-jobs'
import type {
  LocalMaterialDelivery,
  LocalMaterialRow,
  MaterialImage,
  MaterialKind,
} from '@/reports/material-records'
import { getLocalMaterial } from '@/reports/material-store'
import { createMemberReportImagesApi, reportImageId } from '@/reports/member-images'
import { materialPath } from '@/reports/reports-api'
import { idInFileName } from '@/reports/service-ids'
import { type AccountSession, assertAccountSession } from '@/store/account-session'
import { requestCloudBackupSync } from '@/store/backup-signals'
import { markDirty } from '@/store/view-dirty-flags'

/** Does what the job asks for; the signal ends a download. A job that fails is left as it is. */
export async function processLocalMaterialJob(
  job: LocalMaterialJob,
  session: AccountSession,
  signal?: AbortSignal,
) {
  assertAccountSession(session)
  const material = await getLocalMaterial(job.kind, job.source_id)
  if (!material) return removeJob(job, session)
  // Sync can delete a paper whose jobs still wait.
  const isDeletion = job.operation === 'delete'
  if (isDeletion !== (material.state === 'deleted')) return setJobAside(job, session)

  if (isDeletion) {
    await deleteAtService(job, session)
  } else {
    const current = isComplete(material) ? material : await refresh(job, session)
    if (!current) return
    if (job.operation === 'image') await fetchImage(job, current, session, signal)
    else await acknowledge(job, current, session)
  }
  await removeJob(job, session)
  markDirty('timeline')
  requestCloudBackupSync(session.userId)
}

async function deleteAtService(
  { kind, source_id: sourceId }: LocalMaterialJob,
  session: AccountSession,
) {
  await accountApiClient(session).delete(materialPath(kind, sourceId)).catch(throwUnlessGone)
  if (kind === 'lab_report') {
    await createMemberReportImagesApi(session).remove(reportImageId(sourceId))
  }
}

function throwUnlessGone(error: unknown) {
  if (!isRequestFailure(error, 404) && !isRequestFailure(error, 410)) throw error
}

const readImage = ({ image_json }: LocalMaterialRow): MaterialImage | null =>
  JSON.parse(image_json ?? 'null')

/** What only the service can tell is missing where the phone made the material itself. */
function isComplete(material: LocalMaterialRow) {
  return Boolean(material.source_version && readImage(material)?.sha256)
}

/** Asks the service for all that it tells of the paper; null when the paper is gone, there or here. */
async function refresh(job: LocalMaterialJob, session: AccountSession) {
  const { kind, source_id: sourceId } = job
  const delivery = await fetchDelivery(kind, sourceId, session).catch(throwUnlessGone)
  if (!delivery) {
    // The image that the phone has is the only one now, so nothing may ask for another.
    await mutateCurrent(job, session, (tx) =>
      tx.run(
        `UPDATE local_materials SET acknowledged_version = 'server_absent', image_json = NULL
          WHERE kind = ? AND source_id = ? AND state <> 'deleted'`,
        [kind, sourceId],
      ),
    )
    await removeJob(job, session)
    return null
  }
  const { sourceVersion, image } = delivery
  await mutateCurrent(job, session, async (tx) => {
    const { changes } = await tx.run(
      `UPDATE local_materials
        SET source_version = ?, image_json = ?, receipt_json = ?, image_sha256 = NULL
        WHERE kind = ? AND source_id = ? AND state <> 'deleted'`,
      [sourceVersion, image && JSON.stringify(image), JSON.stringify(delivery), kind, sourceId],
    )
    if (image && changes > 0) await enqueueMaterialJob(tx, kind, sourceId, 'image')
  })
  const material = await getLocalMaterial(kind, sourceId)
  return material?.state === 'deleted' ? null : material
}

export async function fetchDelivery(kind: MaterialKind, sourceId: string, session: AccountSession) {
  const path = `${materialPath(kind, sourceId)}/local-draft`
  const { data: delivery } = await accountApiClient(session).get<LocalMaterialDelivery>(path)
  assertAccountSession(session)
  validateDelivery(delivery, kind, sourceId)
  return delivery
}

/** Whatever came in the service's place, or for another paper, must not be taken for this one. */
export function validateDelivery(
  delivery: LocalMaterialDelivery | null,
  kind: MaterialKind,
  sourceId: string,
) {
  const isExpected =
    delivery?.protocol === 'local_material_v1' &&
    delivery.kind === kind &&
    delivery.sourceId === sourceId &&
    /^[0-9a-f]{64}$/.test(delivery.sourceVersion ?? '')
  if (!isExpected) throw new Error('LOCAL_MATERIAL_PROTOCOL_INVALID')
  if (delivery.kind === 'lab_report' && !Array.isArray(delivery.data?.items)) {
    throw new Error('LOCAL_MATERIAL_INCOMPLETE')
  }
}

async function fetchImage(
  job: LocalMaterialJob,
  material: LocalMaterialRow,
  session: AccountSession,
  signal?: AbortSignal,
) {
  const image = readImage(material)
  if (!image) return
  if (!image.sha256) throw new Error('LOCAL_MATERIAL_IMAGE_UNAVAILABLE')
  const keep = (uri: string, part?: string) => keepImage(job, material, session, uri, part)

  const known = material.image_uri
  if (known && (await isImage(known, image))) return keep(known)
  const path =
    reportImageSourcePath(image.path) ?? (await fetchReportImagePath(job.source_id, session))
  const uri = imageUriOf(job, session, imageExtension(path))
  if (await isImage(uri, image)) return keep(uri)

  // It gets its name only once it is the right one: there may be an earlier one that the paper still shows.
  const part = uri.replace(/\.\w+$/, '.part$&')
  try {
    await downloadReportSaveImage(path, part, session, { signal })
    if (!(await isImage(part, image))) throw new Error('LOCAL_MATERIAL_IMAGE_CHECKSUM')
    await keep(uri, part)
  } finally {
    await files.remove(part)
  }
}

/** Whether the file is the image that the service described. */
async function isImage(uri: string, { sha256, sizeBytes }: MaterialImage): Promise<boolean> {
  if ((await files.info(uri))?.size !== sizeBytes) return false
  return (await digest.sha256File(uri).catch(() => null)) === sha256
}

function imageUriOf(job: LocalMaterialJob, { userId }: AccountSession, extension: string) {
  const name = `${idInFileName(`${job.source_id}-${job.operation_id}`)}.${extension}`
  return `${files.documentDirectory}local-material-images/${userId}/${encodeURIComponent(name)}`
}

const liveRows: Record<MaterialKind, [table: string, key: string]> = {
  lab_report: ['lab_reports', 'server_id'],
  medical_record: ['medical_records', 'id'],
  medical_document: ['medical_documents', 'id'],
}

/** Shows the image with the paper, unless the paper has changed since the job read it. */
async function keepImage(
  job: LocalMaterialJob,
  material: LocalMaterialRow,
  session: AccountSession,
  uri: string,
  part?: string,
) {
  const { kind, source_id: sourceId, source_version: version } = material
  const [table, key] = liveRows[kind]
  const isKept = await mutateCurrent(job, session, async (tx) => {
    const { changes } = await tx.run(
      `UPDATE local_materials SET image_uri = ?, image_sha256 = ?
        WHERE kind = ? AND source_id = ? AND state <> 'deleted' AND source_version IS ?`,
      [uri, readImage(material)!.sha256, kind, sourceId, version],
    )
    if (changes === 0) throw new Error('LOCAL_MATERIAL_SUPERSEDED')
    await tx.run(`UPDATE ${table} SET image_uri = ? WHERE ${key} = ?`, [uri, sourceId])
    if (part) await files.move(part, uri)
  })
  if (!isKept) throw new Error('LOCAL_MATERIAL_SUPERSEDED')
}

/** Tells the service that the paper is saved here, with its image. From then on it need not keep its own. */
async function acknowledge(
  job: LocalMaterialJob,
  material: LocalMaterialRow,
  session: AccountSession,
) {
  if (material.state !== 'saved') throw new Error('LOCAL_MATERIAL_NOT_COMMITTED')
  const { kind, source_id: sourceId, source_version: sourceVersion, image_uri: uri } = material
  const image = readImage(material)
  if (image) {
    const isChecked = uri && material.image_sha256 === image.sha256 && (await isImage(uri, image))
    if (!isChecked) {
      await mutateCurrent(job, session, (tx) => enqueueMaterialJob(tx, kind, sourceId, 'image'))
      throw new Error('LOCAL_MATERIAL_IMAGE_PENDING')
    }
  }
  const setOnMaterial = (columns: string, values: SqlBinds = []) =>
    mutateCurrent(job, session, (tx) =>
      tx.run(
        `UPDATE local_materials SET ${columns}
          WHERE kind = ? AND source_id = ? AND state <> 'deleted'`,
        [...values, kind, sourceId],
      ),
    )
  const path = `${materialPath(kind, sourceId)}/ack-local-import`
  const receipt = { sourceVersion, imageSha256: material.image_sha256 ?? undefined }
  try {
    await accountApiClient(session).post(path, receipt)
  } catch (error) {
    // Without a version, the next attempt first fetches the one that the service has now.
    if (isVersionChange(error)) await setOnMaterial('source_version = NULL, image_sha256 = NULL')
    throwUnlessGone(error)
  }
  await setOnMaterial('acknowledged_version = ?', [sourceVersion])
}

function isVersionChange(error: unknown) {
  if (!isRequestFailure(error)) return false
  const { code, message } = (error.response?.data ?? {}) as { code?: unknown; message?: unknown }
  return [code, message].includes('MATERIAL_VERSION_CHANGED')
}
