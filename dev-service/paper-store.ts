/*
 * Stores recognized papers in SQLite and gives them the shapes that the phone expects. `put`
 * writes a row; `find` and `listReports` read rows and pass each through `describe` with the
 * present state of its reading, so the status of a paper can change by the clock alone, without a
 * write. The hash of data and image that `describe` computes is the version by which a receipt is
 * later checked.
 */
import { createHash, randomUUID } from 'node:crypto'
import type { ServiceDatabase } from './database.ts'
import type { Reading, ReadingStore } from './reading-store.ts'

export type PaperKind = 'lab_report' | 'medical_record' | 'medical_document'

/** A paper as recognition leaves it for the person to check. */
export interface RecognizedPaper {
  kind: PaperKind
  id: string
  /** The record or document as it was read; of a lab report its `report` and its `items`. */
  data: Record<string, unknown>
  /** The photo that it was read from. */
  image?: { extension: string; content: Uint8Array }
}

interface PaperRow {
  kind: PaperKind
  id: string
  accountId: string
  dataJson: string
  createdAt: string
  /**
   * `put` sets the name and the content together, so either both are null or neither is.
   */
  imageName: string | null
  image: Uint8Array | null
  /**
   * SQLite has no booleans, so this is a number.
   */
  isSaved: 0 | 1
}

const sha256 = (content: string | Uint8Array) => createHash('sha256').update(content).digest('hex')

export function openPaperStore(db: ServiceDatabase, now: () => number, readings: ReadingStore) {
  db.exec(`CREATE TABLE IF NOT EXISTS papers (
    kind TEXT NOT NULL,
    id TEXT NOT NULL,
    account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
    data_json TEXT NOT NULL,
    created_at TEXT NOT NULL,
    image_name TEXT,
    image BLOB,
    is_saved INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (kind, id)
  )`)

  // The aliases must match the names in `PaperRow`, since rows are cast to that type without a
  // check.
  const selectPapers = `SELECT kind, id, account_id AS accountId, data_json AS dataJson,
    created_at AS createdAt, image_name AS imageName, image, is_saved AS isSaved FROM papers`

  return {
    /** Adds a paper, or puts a new version in the place of the one with its id. */
    put(accountId: string, { kind, id, data, image }: RecognizedPaper) {
      // Replacing deletes the old row, and `is_saved` isn't among the columns given, so a new
      // version starts as not saved. It also gets a new time and a new image name, and the old
      // image path stops working.
      db.run(
        `INSERT OR REPLACE INTO papers
          (kind, id, account_id, data_json, created_at, image_name, image)
         VALUES (?, ?, ?, ?, ?, ?, ?)`,
        [
          kind,
          id,
          accountId,
          JSON.stringify(data),
          new Date(now()).toISOString(),
          image ? `${randomUUID()}.${image.extension}` : null,
          image?.content ?? null,
        ],
      )
    },

    find(accountId: string, kind: PaperKind, id: string) {
      const paper = db.first<PaperRow>(
        `${selectPapers} WHERE account_id = ? AND kind = ? AND id = ?`,
        [accountId, kind, id],
      )
      // Undefined passes through when there is no such paper. Readings are found by the id alone.
      return paper && describe(paper, readings.find(id))
    },

    listReports: (accountId: string) =>
      db
        .all<PaperRow>(
          `${selectPapers} WHERE account_id = ? AND kind = 'lab_report' ORDER BY created_at DESC`,
          [accountId],
        )
        .map((paper) => describe(paper, readings.find(paper.id)).report),

    // A name from another account gives undefined, just like an unknown one.
    findImage: (accountId: string, name: string) =>
      db.first<{ image: Uint8Array }>(
        'SELECT image FROM papers WHERE account_id = ? AND image_name = ?',
        [accountId, name],
      )?.image,

    // Kind and id are the primary key, so they name one paper across all accounts. The caller has
    // to make sure whose it is.
    markSaved(kind: PaperKind, id: string) {
      db.run('UPDATE papers SET is_saved = 1 WHERE kind = ? AND id = ?', [kind, id])
    },

    remove(kind: PaperKind, id: string) {
      db.run('DELETE FROM papers WHERE kind = ? AND id = ?', [kind, id])
    },
  }
}

/** The forms in which the phone gets a paper: a lab report's header alone, and the whole as a draft. */
function describe(paper: PaperRow, reading: Reading) {
  const { kind, id, accountId: userId, createdAt, imageName } = paper
  const read = JSON.parse(paper.dataJson)
  const imageUrl = imageName && `/files/${imageName}`
  const image = paper.image && {
    path: imageUrl,
    sha256: sha256(paper.image),
    sizeBytes: paper.image.length,
  }
  // Until then nobody knows what the photo says.
  const isRead = reading.status !== 'processing' && reading.status !== 'failed'
  // What was read is spread first, so the service's own id, status and times win over fields of
  // the same name in the data. While the photo is processing or has failed, only these own fields
  // are there and the count of items is 0.
  const report = {
    ...(isRead && read.report),
    id,
    userId,
    status: paper.isSaved ? 'client_archived' : reading.status,
    linkedMedicalRecordId: reading.linkedMedicalRecordId,
    linkedMedicalDocumentId: reading.linkedMedicalDocumentId,
    createdAt,
    updatedAt: createdAt,
    imageUrl,
    _count: { items: (isRead && read.items?.length) || 0, observations: 0 },
  }
  // The version covers the stored JSON and the hash of the image, but not the time, the image name
  // or the saved mark. Putting the same content again therefore keeps the version, while another
  // photo changes it. The draft is built whatever the reading says, so a caller must look at
  // `reading` before handing it out.
  const draft = {
    protocol: 'local_material_v1',
    kind,
    sourceId: id,
    sourceVersion: sha256(paper.dataJson + (image?.sha256 ?? '')),
    data:
      kind === 'lab_report' ? { report, items: read.items } : { ...read, id, createdAt, imageUrl },
    image,
  }
  return { report, items: read.items, draft, reading }
}

export type PaperStore = ReturnType<typeof openPaperStore>
