import { digest } from '@/platform/digest'
import { isInPlace } from '@/reports/papers/image-files'
import { noteReplacedImage } from '@/reports/papers/unreferenced-images'
import type { AccountSession } from '@/store/account-session'
import { getDb } from '@/store/local-db'
import { moveReportImage } from '@/store/moved-images'
import { changeRecord } from '@/store/record-change'

// A report and the paper that it was saved from show one photo, which earlier versions kept in a file for each.

const MOST_COMPARED_AT_ONCE = 20

interface Pair {
  serverId: string
  reportUri: string
  paperUri: string
  /** Of the paper's image, where it was checked. */
  sha256: string | null
}

/** Papers whose image is another one, or lost. They are looked at again in the next run of the app. */
const apart = new Set<string>()

/** Lets a few papers show the file of their report, where both hold the same image. */
export async function joinPairedImages(session: AccountSession) {
  const pairs = (await listPairs()).filter(({ paperUri }) => !apart.has(paperUri))
  for (const pair of pairs.slice(0, MOST_COMPARED_AT_ONCE)) {
    if (await holdsOneImage(pair).catch(() => false)) await join(pair, session)
    else apart.add(pair.paperUri)
  }
}

async function listPairs() {
  const db = await getDb()
  const pairs = await db.all<Pair>(
    `SELECT server_id AS serverId, report.image_uri AS reportUri, paper.image_uri AS paperUri,
        image_sha256 AS sha256
      FROM lab_reports AS report
      JOIN local_materials AS paper ON kind = 'lab_report' AND source_id = server_id
      WHERE state = 'saved' AND paper.image_uri <> '' AND report.image_uri <> paper.image_uri`,
  )
  return pairs.filter(({ reportUri }) => isInPlace(reportUri))
}

async function holdsOneImage({ reportUri, paperUri, sha256 }: Pair) {
  return (await digest.sha256File(reportUri)) === (sha256 ?? (await digest.sha256File(paperUri)))
}

async function join({ serverId, reportUri, paperUri }: Pair, session: AccountSession) {
  await changeRecord(session, async (tx) => {
    const report = 'SELECT 1 FROM lab_reports WHERE server_id = ? AND image_uri = ?'
    const isShown = await tx.first(report, [serverId, reportUri])
    const isMoved =
      isShown && (await moveReportImage(tx, 'local_materials', serverId, paperUri, reportUri))
    if (isMoved) await noteReplacedImage(tx, paperUri)
  })
}
