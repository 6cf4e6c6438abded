import { drawPaper } from '@/dev-seed/ten-years/drawn-pictures'
import { files } from '@/platform/files'
import { reportImageUri } from '@/reports/papers/image-files'
import { captureAccountSession } from '@/store/account-session'
import { getDb } from '@/store/local-db'
import { changeRecord } from '@/store/record-change'

/** Draws the photos that sample reports lack: each start of the app would ask the service for them, which never had any. */
export async function drawMissingReportPictures() {
  const session = captureAccountSession()
  const db = await getDb()
  const reports = await db.all<{ id: string }>(
    "SELECT server_id AS id FROM lab_reports WHERE image_uri IS NULL AND server_id <> ''",
  )
  const pictures = reports.map(({ id }) => ({ id, uri: reportImageUri(id, 'png') }))
  await Promise.all(pictures.map(({ id, uri }) => files.writeBytes(uri, drawPaper(id))))
  await changeRecord(session, (tx) =>
    tx.run(
      `UPDATE lab_reports SET image_uri = picture.value ->> 'uri' FROM json_each(?) AS picture
        WHERE server_id = picture.value ->> 'id' AND image_uri IS NULL`,
      [JSON.stringify(pictures)],
    ),
  )
}
