import { digest } from '@/platform/digest'
import { files } from '@/platform/files'
import {
  downloadReportSaveImage,
  fetchReportImagePath,
  idInFileName,
  imageExtension,
  reportImageSourcePath,
} from '@/reports/papers/image-files'
import { type LocalMaterialJob, mutateCurrent } from '@/reports/papers/material-jobs'
import type {
  LocalMaterialRow,
  MaterialImage,
  MaterialKind,
} from '@/reports/papers/material-records'
import { noteReplacedImage } from '@/reports/papers/unreferenced-images'
import type { AccountSession } from '@/store/account-session'

/** What the service told of the paper's image. */
export function readImageRecord({ image_json: json }: LocalMaterialRow): MaterialImage | null {
  return json && JSON.parse(json)
}

/** Whether the paper's image is here and was checked; true also for a paper without one. */
export async function hasItsImage(material: LocalMaterialRow): Promise<boolean> {
  const image = readImageRecord(material)
  if (!image) return true
  return material.image_sha256 === image.sha256 && isImage(material.image_uri, image)
}

/** Whether the file is the image that the service described. */
async function isImage(uri: string | null, { sha256, sizeBytes }: MaterialImage) {
  if (!uri || (await files.info(uri))?.size !== sizeBytes) return false
  return (await digest.sha256File(uri).catch(() => null)) === sha256
}

/** Sees to it that the paper has its image: the file that it has already, if that is the right one. */
export async function fetchMaterialImage(
  job: LocalMaterialJob,
  material: LocalMaterialRow,
  session: AccountSession,
  signal?: AbortSignal,
) {
  const image = readImageRecord(material)
  if (!image) return
  if (!image.sha256) throw new Error('LOCAL_MATERIAL_IMAGE_UNAVAILABLE')
  const keep = (uri: string, part?: string) => keepImage(job, material, session, uri, part)

  const { image_uri: known } = material
  if (known && (await isImage(known, image))) return keep(known)
  const path =
    reportImageSourcePath(image.path) ?? (await fetchReportImagePath(job.source_id, session))
  // Only its name tells the phone to open a document's original as a PDF.
  const extension = path.toLowerCase().endsWith('.pdf') ? 'pdf' : imageExtension(path)
  const uri = imageUriOf(job, session, extension)
  if (await isImage(uri, image)) return keep(uri)

  // It gets its name only once it is the right one: an earlier one of that name may still be shown.
  const part = uri.replace(/\.\w+$/, '.part$&')
  try {
    await downloadReportSaveImage(path, part, session, { signal })
    if (!(await isImage(part, image))) throw new Error('LOCAL_MATERIAL_IMAGE_CHECKSUM')
    await keep(uri, part)
  } finally {
    await files.remove(part)
  }
}

function imageUriOf(job: LocalMaterialJob, { userId }: AccountSession, extension: string) {
  const name = `${idInFileName(`${job.source_id}-${job.operation_id}`)}.${extension}`
  return `${files.documentDirectory}local-material-images/${userId}/${encodeURIComponent(name)}`
}

const savedPapers: Record<MaterialKind, [table: string, key: string]> = {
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
  const [table, key] = savedPapers[kind]
  const isKept = await mutateCurrent(job, session, async (tx) => {
    const { changes } = await tx.run(
      `UPDATE local_materials SET image_uri = ?, image_sha256 = image_json ->> 'sha256'
        WHERE kind = ? AND source_id = ? AND state <> 'deleted' AND source_version IS ?`,
      [uri, kind, sourceId, version],
    )
    if (changes === 0) throw new Error('LOCAL_MATERIAL_SUPERSEDED')
    await tx.run(`UPDATE ${table} SET image_uri = ? WHERE ${key} = ?`, [uri, sourceId])
    if (uri !== material.image_uri) await noteReplacedImage(tx, material.image_uri)
    if (part) await files.move(part, uri)
  })
  if (!isKept) throw new Error('LOCAL_MATERIAL_SUPERSEDED')
}
