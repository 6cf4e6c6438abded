import { accountApiClient } from '@/account/api-client'
import {
  runAccountBackgroundTransfer,
  runImageTransfer,
  yieldToReportTransfers,
} from '@/account/transfer-queues'
import type { Sql } from '@/platform/database.types'
import { keyValue } from '@/platform/key-value'
import { holdsFile, imageExtension } from '@/reports/papers/image-files'
import { shareRuns } from '@/reports/papers/shared-runs'
import {
  type AccountSession,
  assertAccountSession,
  captureAccountSession,
} from '@/store/account-session'
import { isRecognizedMedicalImage } from '@/store/image-policy'
import { getDb } from '@/store/local-db'
import { createQueue } from '@/store/write-queue'

const MOST_IDS_A_REQUEST = 500
const MOST_UPLOADS_A_PASS = 12

/** The copies of report images that the service keeps for a member, for the case that the phone is lost. */
export function createMemberReportImagesApi(session: AccountSession) {
  const client = accountApiClient(session)
  return {
    status: (clientImageIds: readonly string[]) =>
      client.post<{ retainedClientImageIds: string[] }>('/member-report-images/status', {
        clientImageIds,
      }),
    upload(clientImageId: string, fileUri: string) {
      const extension = imageExtension(fileUri).toLowerCase().replace('jpeg', 'jpg')
      const contentType = `image/${extension === 'jpg' ? 'jpeg' : extension}`
      const form = [
        { name: 'clientImageId', value: clientImageId },
        { name: 'sourceKind', value: 'lab_report' },
        { name: 'file', fileUri, fileName: `lab-report.${extension}`, contentType },
      ]
      return runImageTransfer(() => client.post('/member-report-images/upload', { form }))
    },
    remove: (clientImageId: string) =>
      client.post('/member-report-images/remove', { clientImageId }),
  }
}

export const reportImageId = (reportId: string) => `lab-report:${reportId}`

/** Sends the images that the service doesn't keep yet; gives their number. */
export const syncMemberReportImages = shareRuns(async (session) => {
  const { userId } = session
  return userId ? runAccountBackgroundTransfer(userId, () => sendMissing(session, userId)) : 0
})

async function sendMissing(session: AccountSession, userId: string): Promise<number> {
  await flushPendingMemberImageDeletions()
  assertAccountSession(session)
  const db = await getDb()
  const images = await listImages(db)
  const api = createMemberReportImagesApi(session)
  const kept = new Set<string>()
  for (let start = 0; start < images.length; start += MOST_IDS_A_REQUEST) {
    const ids = images.slice(start, start + MOST_IDS_A_REQUEST).map(({ id }) => id)
    for (const id of (await api.status(ids)).data.retainedClientImageIds) kept.add(id)
  }
  let sent = 0
  for (const { id, reportId, uri } of images.filter(({ id }) => !kept.has(id))) {
    if (sent === MOST_UPLOADS_A_PASS) break
    await yieldToReportTransfers(userId)
    if (!(await isSaved(db, reportId))) continue
    await api.upload(id, uri)
    sent += 1
    // Deleted during the upload, when the service had nothing to remove yet.
    if (!(await isSaved(db, reportId))) await queueMemberReportImageDeletion(id)
  }
  return sent
}

async function isSaved(db: Sql, reportId: string) {
  return Boolean(await db.first('SELECT 1 FROM lab_reports WHERE server_id = ?', [reportId]))
}

async function listImages(db: Sql) {
  const reports = await db.all<{ server_id: string; status: string; image_uri: string }>(
    `SELECT server_id, status, image_uri FROM lab_reports
      WHERE image_uri <> ''
      ORDER BY created_at DESC`,
  )
  const images: { id: string; reportId: string; uri: string }[] = []
  for (const report of reports) {
    const { server_id: reportId, image_uri: uri } = report
    if (!isRecognizedMedicalImage('lab_reports', report) || !(await holdsFile(uri))) continue
    images.push({ id: reportImageId(reportId), reportId, uri })
  }
  return images
}

/** Has the service remove its copy of an image that the person deleted, now or when it can be reached. */
export async function queueMemberReportImageDeletion(clientImageId: string) {
  const { userId } = captureAccountSession()
  if (!userId) return
  await changePending(userId, (ids) => [...new Set([...ids, clientImageId])])
  void flushPendingMemberImageDeletions().catch(() => {
    // What could not be removed waits for the next pass.
  })
}

export const flushPendingMemberImageDeletions = shareRuns(async (session) => {
  const { userId } = session
  if (!userId) return
  const { remove } = createMemberReportImagesApi(session)
  for (const id of await readPending(userId)) {
    const isRemoved = await remove(id).then(
      () => true,
      () => false,
    )
    if (isRemoved) await changePending(userId, (ids) => ids.filter((each) => each !== id))
  }
})

const pendingKey = (userId: string) => `member_report_image_pending_deletions_v1:${userId}`

async function readPending(userId: string): Promise<string[]> {
  try {
    const ids: unknown = JSON.parse((await keyValue.get(pendingKey(userId))) ?? '[]')
    return Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : []
  } catch {
    return []
  }
}

/** Changes take turns, so that none loses what another one added. */
const inTurn = createQueue()

function changePending(userId: string, change: (ids: string[]) => string[]) {
  return inTurn(async () => {
    const ids = change(await readPending(userId))
    if (ids.length === 0) await keyValue.remove(pendingKey(userId))
    else await keyValue.set(pendingKey(userId), JSON.stringify(ids))
  })
}
