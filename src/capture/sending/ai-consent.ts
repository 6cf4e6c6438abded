import type { User } from '@/account/auth-api'
import { keyValue } from '@/platform/key-value'
import { nowISO } from '@/store/ids-and-times'
import { isRecord, parseStoredJson } from '@/store/stored-json'

/** The texts that the person agrees to. The service compares them letter by letter. */
export const AI_PROCESSING_CONSENT_VERSION = '2026-08-03-volcengine-generic-medical-document-v3'
export const AI_PROCESSING_CONSENT_VENDORS = 'volcengine,deepseek'
export const AI_SUMMARY_CONSENT_VERSION = '2026-07-31-deepseek-summary-visit-note-polish-v3'
export const AI_SUMMARY_CONSENT_VENDORS = 'deepseek'

/** The consent last confirmed on this device, whoever gave it. */
interface AiConsentRecord {
  userId: string
  version: string
  vendors: string
  agreedAt: string
}

interface ConsentTerms {
  key: string
  purpose: 'aiProcessing' | 'aiSummary'
  version: string
  vendors: string
}

function createConsent({ key, purpose, version, vendors }: ConsentTerms) {
  const agreedAtOf = (user: User) => user[`${purpose}ConsentAt`]
  const isRevoked = (user: User) => Boolean(user[`${purpose}ConsentRevokedAt`])

  const isCurrent = (user: User | null | undefined): boolean =>
    !!user &&
    !!agreedAtOf(user) &&
    user[`${purpose}ConsentVersion`] === version &&
    user[`${purpose}ConsentVendors`] === vendors &&
    !isRevoked(user)

  const forget = () => keyValue.remove(key)

  async function isCached(userId?: string): Promise<boolean> {
    const text = await keyValue.get(key)
    if (text === null) return false
    const stored = parseStoredJson(text)
    const record: Partial<AiConsentRecord> | null = isRecord(stored) ? stored : null
    if (!record) await forget()
    return (
      !!record?.userId &&
      (userId === undefined || record.userId === userId) &&
      !!record.agreedAt &&
      record.version === version &&
      record.vendors === vendors
    )
  }

  async function cache(user: User) {
    const agreedAt = agreedAtOf(user) || nowISO()
    const record: AiConsentRecord = { userId: user.id, version, vendors, agreedAt }
    await keyValue.set(key, JSON.stringify(record))
  }

  /** Whether the account that was just read has agreed; if not, the person is asked. */
  async function confirm(user: User): Promise<boolean> {
    // What was revoked on another phone is still remembered here.
    if (isRevoked(user)) return false
    if (await isCached(user.id)) return true
    if (!isCurrent(user)) return false
    await cache(user)
    return true
  }

  return { isCurrent, isCached, cache, forget, confirm }
}

export const {
  isCurrent: hasCurrentAiProcessingConsent,
  isCached: hasCachedAiProcessingConsent,
  cache: cacheAiProcessingConsent,
  forget: clearCachedAiProcessingConsent,
  confirm: confirmAiProcessingConsent,
} = createConsent({
  key: 'ai_processing_consent_v1',
  purpose: 'aiProcessing',
  version: AI_PROCESSING_CONSENT_VERSION,
  vendors: AI_PROCESSING_CONSENT_VENDORS,
})

export const {
  isCurrent: hasCurrentAiSummaryConsent,
  isCached: hasCachedAiSummaryConsent,
  cache: cacheAiSummaryConsent,
  forget: clearCachedAiSummaryConsent,
  confirm: confirmAiSummaryConsent,
} = createConsent({
  key: 'ai_summary_consent_v1',
  purpose: 'aiSummary',
  version: AI_SUMMARY_CONSENT_VERSION,
  vendors: AI_SUMMARY_CONSENT_VENDORS,
})
