import { randomUUID } from 'node:crypto'
import type { ServiceDatabase } from './database.ts'

export interface User {
  id: string
  email: string
  emailLoginAddress: string
  cloudBackupEnabled: boolean
  aiProcessingConsentAt: string | null
  aiProcessingConsentVersion: string
  aiProcessingConsentVendors: string
  aiProcessingConsentRevokedAt: string | null
  aiSummaryConsentAt: string | null
  aiSummaryConsentVersion: string
  aiSummaryConsentVendors: string
  aiSummaryConsentRevokedAt: string | null
}

/** The texts that people agree to at present. The app asks again when it knows newer ones. */
const consentTexts = {
  processing: {
    version: '2026-08-03-volcengine-generic-medical-document-v3',
    vendors: 'volcengine,deepseek',
  },
  summary: {
    version: '2026-07-31-deepseek-summary-visit-note-polish-v3',
    vendors: 'deepseek',
  },
}

export type ConsentPurpose = keyof typeof consentTexts

interface ConsentRow {
  agreedAt: string | null
  version: string
  vendors: string
  revokedAt: string | null
}

const neverAsked: ConsentRow = { agreedAt: null, version: '', vendors: '', revokedAt: null }

export function openAccountStore(db: ServiceDatabase, now: () => number) {
  db.exec(`
    CREATE TABLE IF NOT EXISTS accounts (
      id TEXT PRIMARY KEY,
      email TEXT NOT NULL UNIQUE,
      cloud_backup_enabled INTEGER NOT NULL DEFAULT 0
    );
    CREATE TABLE IF NOT EXISTS consents (
      account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
      purpose TEXT NOT NULL,
      agreed_at TEXT NOT NULL,
      version TEXT NOT NULL,
      vendors TEXT NOT NULL,
      revoked_at TEXT,
      PRIMARY KEY (account_id, purpose)
    );
  `)

  const timeText = () => new Date(now()).toISOString()

  const consentOf = (id: string, purpose: ConsentPurpose) =>
    db.first<ConsentRow>(
      `SELECT agreed_at AS agreedAt, version, vendors, revoked_at AS revokedAt
       FROM consents WHERE account_id = ? AND purpose = ?`,
      [id, purpose],
    ) ?? neverAsked

  const idOf = (email: string) =>
    db.first<{ id: string }>('SELECT id FROM accounts WHERE email = ?', [email])?.id

  return {
    find(id: string): User | undefined {
      const account = db.first<{ email: string; backup: number }>(
        'SELECT email, cloud_backup_enabled AS backup FROM accounts WHERE id = ?',
        [id],
      )
      if (!account) return undefined
      const processing = consentOf(id, 'processing')
      const summary = consentOf(id, 'summary')
      return {
        id,
        email: account.email,
        emailLoginAddress: account.email,
        cloudBackupEnabled: account.backup === 1,
        aiProcessingConsentAt: processing.agreedAt,
        aiProcessingConsentVersion: processing.version,
        aiProcessingConsentVendors: processing.vendors,
        aiProcessingConsentRevokedAt: processing.revokedAt,
        aiSummaryConsentAt: summary.agreedAt,
        aiSummaryConsentVersion: summary.version,
        aiSummaryConsentVendors: summary.vendors,
        aiSummaryConsentRevokedAt: summary.revokedAt,
      }
    },

    /** An address that signs in for the first time gets its account here. */
    idFor(email: string): string {
      const known = idOf(email)
      if (known) return known
      const id = randomUUID()
      db.run('INSERT INTO accounts (id, email) VALUES (?, ?)', [id, email])
      return id
    },

    /** False when the address belongs to another account. */
    bindEmail(id: string, email: string): boolean {
      const owner = idOf(email)
      if (owner && owner !== id) return false
      db.run('UPDATE accounts SET email = ? WHERE id = ?', [email, id])
      return true
    },

    setCloudBackup(id: string, enabled: boolean) {
      db.run('UPDATE accounts SET cloud_backup_enabled = ? WHERE id = ?', [Number(enabled), id])
    },

    setConsent(id: string, purpose: ConsentPurpose, agreed: boolean) {
      if (agreed) {
        const { version, vendors } = consentTexts[purpose]
        db.run(
          `INSERT OR REPLACE INTO consents (account_id, purpose, agreed_at, version, vendors)
           VALUES (?, ?, ?, ?, ?)`,
          [id, purpose, timeText(), version, vendors],
        )
      } else {
        db.run(
          `UPDATE consents SET revoked_at = ?
           WHERE account_id = ? AND purpose = ? AND revoked_at IS NULL`,
          [timeText(), id, purpose],
        )
      }
    },

    hasConsent(id: string, purpose: ConsentPurpose) {
      const { agreedAt, version, vendors, revokedAt } = consentOf(id, purpose)
      const current = consentTexts[purpose]
      return (
        agreedAt !== null &&
        revokedAt === null &&
        version === current.version &&
        vendors === current.vendors
      )
    },

    remove(id: string) {
      db.run('DELETE FROM accounts WHERE id = ?', [id])
    },
  }
}

export type AccountStore = ReturnType<typeof openAccountStore>
