import type { ServiceDatabase } from './database.ts'

/** When each stage of a reading ends, in milliseconds after the photo has come. */
const stages = [
  ['queued', 400],
  ['recognizing', 1800],
  ['matching', 2500],
  ['finalizing', 3000],
] as const

/** What a photo turned out to be, as the app is told. */
export interface Reading {
  status: 'processing' | 'extracted' | 'failed' | 'medical_record' | 'medical_document'
  stage?: string
  /** Why it can't be read, such as "image_too_blurry". */
  errorCode?: string
  linkedMedicalRecordId?: string
  linkedMedicalDocumentId?: string
}

interface ReadingRow {
  sentAt: number
  outcomeJson: string
}

/** The photos that were sent in, each under the id of its report. */
export function openReadingStore(db: ServiceDatabase, now: () => number) {
  db.exec(`CREATE TABLE IF NOT EXISTS readings (
    id TEXT PRIMARY KEY,
    account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
    sent_at INTEGER NOT NULL,
    outcome_json TEXT NOT NULL
  )`)

  return {
    countOf: (accountId: string) =>
      db.first<{ count: number }>('SELECT count(*) AS count FROM readings WHERE account_id = ?', [
        accountId,
      ])!.count,

    /** Begins to read, and already knows what will come of it. */
    start(accountId: string, id: string, outcome: Reading = { status: 'extracted' }) {
      db.run('INSERT INTO readings (id, account_id, sent_at, outcome_json) VALUES (?, ?, ?, ?)', [
        id,
        accountId,
        now(),
        JSON.stringify(outcome),
      ])
    },

    /** Reads the photo once more, and this time all goes well. */
    repeat(id: string) {
      const outcome: Reading = { status: 'extracted' }
      db.run('UPDATE readings SET outcome_json = ? WHERE id = ?', [JSON.stringify(outcome), id])
    },

    /** A paper that was never sent in as a photo counts as read. */
    find(id: string): Reading {
      const reading = db.first<ReadingRow>(
        'SELECT sent_at AS sentAt, outcome_json AS outcomeJson FROM readings WHERE id = ?',
        [id],
      )
      if (!reading) return { status: 'extracted' }
      const stage = stages.find(([, end]) => now() - reading.sentAt < end)
      if (stage) return { status: 'processing', stage: stage[0] }
      return JSON.parse(reading.outcomeJson)
    },
  }
}

export type ReadingStore = ReturnType<typeof openReadingStore>
