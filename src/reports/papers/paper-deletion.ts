import type { MedicalPaperKind } from '@/reports/papers/material-records'
import { markLocalMaterialDeleted } from '@/reports/papers/material-store'
import { letGoOfImages } from '@/reports/papers/unreferenced-images'
import { captureAccountSession } from '@/store/account-session'
import { withCloudBackupDeletionIntent } from '@/store/deletion-intents'
import { changeRecord } from '@/store/record-change'

const TABLES = { medical_record: 'medical_records', medical_document: 'medical_documents' } as const

/** Deletes the paper with its picture; the service is told when next it is reached. */
export async function deleteMedicalPaper(kind: MedicalPaperKind, id: string) {
  const session = captureAccountSession()
  await withCloudBackupDeletionIntent(session.userId, kind, id, async () => {
    const images = await changeRecord(session, async (tx) => {
      // The saved paper and what it was saved from may each have a copy.
      const shown = await tx.all<{ uri: string | null }>(
        `SELECT image_uri AS uri FROM ${TABLES[kind]} WHERE id = ?1
          UNION
          SELECT image_uri FROM local_materials WHERE kind = ?2 AND source_id = ?1`,
        [id, kind],
      )
      await markLocalMaterialDeleted(kind, id, tx)
      // Sync tells only of rows that were here, and this one may still be on its way from another phone.
      await tx.run(`INSERT INTO ${TABLES[kind]} (id) VALUES (?) ON CONFLICT DO NOTHING`, [id])
      await tx.run(`DELETE FROM ${TABLES[kind]} WHERE id = ?`, [id])
      return shown
    })
    await letGoOfImages(images, session.userId)
  })
}
