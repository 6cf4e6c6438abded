/*
 * Issues short-lived codes per address and checks them. Issuing first clears out expired rows,
 * then counts what is left against the limit and stores only a hash, returning the code itself for
 * sending. A successful spend deletes all rows of the address, which also resets that count.
 */
import { createHash, randomInt } from 'node:crypto'
import type { ServiceDatabase } from './database.ts'
import { ServiceError } from './endpoints.ts'

const lifeMs = 10 * 60_000
const maxCodes = 5
/**
 * Counted per code; a new one starts at zero.
 */
const maxTries = 5

interface CodeRow {
  id: number
  hash: string
  tries: number
}

/**
 * With the address in it, equal digits for two addresses give different hashes.
 */
const hash = (email: string, code: string) =>
  createHash('sha256').update(`${email} ${code}`).digest('hex')

/** Six digits prove that somebody reads the mail of an address, for signing in and for binding it. */
export function openSignInCodes(db: ServiceDatabase, now: () => number) {
  db.exec(`CREATE TABLE IF NOT EXISTS sign_in_codes (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    email TEXT NOT NULL,
    hash TEXT NOT NULL,
    requested_at INTEGER NOT NULL,
    tries INTEGER NOT NULL DEFAULT 0
  )`)

  return {
    issue(email: string): string {
      db.run('DELETE FROM sign_in_codes WHERE requested_at <= ?', [now() - lifeMs])
      const sent = db.all<{ requestedAt: number }>(
        'SELECT requested_at AS requestedAt FROM sign_in_codes WHERE email = ? ORDER BY id',
        [email],
      )
      // The wait lasts until the oldest code expires: if that was requested 210 seconds ago, 390
      // remain. Rounding up keeps a client from coming back too early.
      if (sent[0] && sent.length >= maxCodes) {
        const waitSeconds = Math.ceil((sent[0].requestedAt + lifeMs - now()) / 1000)
        throw new ServiceError(
          429,
          'TOO_MANY_CODES',
          'Too many codes were sent to this address.',
          waitSeconds,
        )
      }
      // The upper bound is excluded, so the range is 0 to 999999, and 42 becomes "000042".
      const code = String(randomInt(1_000_000)).padStart(6, '0')
      db.run('INSERT INTO sign_in_codes (email, hash, requested_at) VALUES (?, ?, ?)', [
        email,
        hash(email, code),
        now(),
      ])
      return code
    },

    /** Only the newest code of an address counts, once. */
    spend(email: string, code: string) {
      const newest = db.first<CodeRow>(
        `SELECT id, hash, tries FROM sign_in_codes
         WHERE email = ? AND requested_at > ? ORDER BY id DESC LIMIT 1`,
        [email, now() - lifeMs],
      )
      // After five wrong tries even the right code is refused.
      if (!newest || newest.tries >= maxTries || newest.hash !== hash(email, code)) {
        if (newest) db.run('UPDATE sign_in_codes SET tries = tries + 1 WHERE id = ?', [newest.id])
        // Not 401: that would make a signed-in app renew its tokens over a typing mistake.
        throw new ServiceError(400, 'CODE_INVALID', 'The code is wrong or has expired.')
      }
      // Deleting only the newest would make the code before it count again.
      db.run('DELETE FROM sign_in_codes WHERE email = ?', [email])
    },
  }
}

export type SignInCodes = ReturnType<typeof openSignInCodes>
