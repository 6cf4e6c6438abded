/*
 * Keeps sessions as rows of tokens: a short-lived access token leads to the account, a long-lived
 * refresh token gets the next pair. Only hashes are stored, so a token can be read once, when it
 * is issued. The session id stays the same through renewals, which lets one DELETE end a session
 * with all its tokens.
 */
import { createHash, randomBytes, randomUUID } from 'node:crypto'
import type { ServiceDatabase } from './database.ts'
import { ServiceError } from './endpoints.ts'

const accessLifeMs = 60 * 60_000
/**
 * Sixty days, counted afresh at each renewal because the new token gets its own expiry.
 */
const refreshLifeMs = 60 * 24 * 60 * 60_000
/** How long a spent refresh token still renews, for a phone that lost the answer on the way. */
const repeatMs = 60_000

export interface Tokens {
  accessToken: string
  refreshToken: string
}

interface RefreshRow {
  sessionId: string
  accountId: string
  spentAt: number | null
}

/**
 * Without a salt, so that a token can be found again by its hash.
 */
const hash = (token: string) => createHash('sha256').update(token).digest('hex')

export function openSessionStore(db: ServiceDatabase, now: () => number) {
  db.exec(`CREATE TABLE IF NOT EXISTS tokens (
    hash TEXT PRIMARY KEY,
    kind TEXT NOT NULL CHECK (kind IN ('access', 'refresh')),
    session_id TEXT NOT NULL,
    account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
    expires_at INTEGER NOT NULL,
    spent_at INTEGER
  )`)

  // Writes two rows; both callers wrap it in a transaction so that neither is stored without the
  // other.
  function issue(sessionId: string, accountId: string): Tokens {
    const add = (kind: 'access' | 'refresh', lifeMs: number) => {
      const token = randomBytes(32).toString('base64url')
      db.run(
        `INSERT INTO tokens (hash, kind, session_id, account_id, expires_at)
         VALUES (?, ?, ?, ?, ?)`,
        [hash(token), kind, sessionId, accountId, now() + lifeMs],
      )
      return token
    }
    return {
      accessToken: add('access', accessLifeMs),
      refreshToken: add('refresh', refreshLifeMs),
    }
  }

  // Finds spent tokens too until they expire, as renew must tell a repeat from a late reuse.
  function findRefresh(refreshToken: string) {
    return db.first<RefreshRow>(
      `SELECT session_id AS sessionId, account_id AS accountId, spent_at AS spentAt
       FROM tokens WHERE hash = ? AND kind = 'refresh' AND expires_at > ?`,
      [hash(refreshToken), now()],
    )
  }

  const end = (sessionId: string) => db.run('DELETE FROM tokens WHERE session_id = ?', [sessionId])

  return {
    start: (accountId: string) => db.transaction(() => issue(randomUUID(), accountId)),

    accountIdOf(accessToken: string): string | undefined {
      return db.first<{ accountId: string }>(
        `SELECT account_id AS accountId FROM tokens
         WHERE hash = ? AND kind = 'access' AND expires_at > ?`,
        [hash(accessToken), now()],
      )?.accountId
    },

    renew(refreshToken: string): Tokens {
      const found = findRefresh(refreshToken)
      const stolen = found && found.spentAt !== null && now() - found.spentAt > repeatMs
      // Two hold this session's tokens and nobody can tell whose they are: both sign in again.
      if (stolen) end(found.sessionId)
      // The session is ended before the transaction below and outside it, so this throw can't undo
      // the deletion. A token spent exactly 60 seconds ago still renews; a millisecond later it
      // ends the session.
      if (!found || stolen) {
        throw new ServiceError(401, 'REFRESH_TOKEN_INVALID', 'Please sign in again.')
      }
      return db.transaction(() => {
        db.run('DELETE FROM tokens WHERE expires_at <= ?', [now()])
        // Tokens already spent keep their first time, so repeating doesn't stretch the minute. A
        // pair lost on the way has its refresh token marked here as well.
        db.run(
          `UPDATE tokens SET spent_at = ?
           WHERE session_id = ? AND kind = 'refresh' AND spent_at IS NULL`,
          [now(), found.sessionId],
        )
        return issue(found.sessionId, found.accountId)
      })
    },

    // An unknown or expired token passes silently, so ending a session twice is no error.
    endOf(refreshToken: string) {
      const found = findRefresh(refreshToken)
      if (found) end(found.sessionId)
    },
  }
}

export type SessionStore = ReturnType<typeof openSessionStore>
