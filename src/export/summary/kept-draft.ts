import { DEFAULT_EXPORT_OPTIONS, type ExportOptions } from '@/export/export-options'
import type { SummaryResponse } from '@/export/summary/summary-service'
import { clock } from '@/platform/clock'
import { keyValue } from '@/platform/key-value'
import { type AccountSession, assertAccountSession } from '@/store/account-session'
import { isRecord, parseStoredJson } from '@/store/stored-json'
import { createQueue } from '@/store/write-queue'
import { formatDate } from '@/ui/locale'

/**
 * A summary on its way to the doctor. No share sheet tells whether anything was shared, and Android may end the app
 * behind it: so it stays until the person starts anew.
 */
export interface KeptDraft {
  /** Its draft is as the person has left it. */
  response: SummaryResponse
  isCorrected: boolean
  /** What it was drafted for, and what else the report was to hold. */
  options: ExportOptions
  /** When the service was asked, in milliseconds since 1970. */
  draftedAt: number
  /** Tells the records apart from which it was drafted. */
  basis: string
}

export const formatDraftTime = ({ draftedAt }: KeptDraft) =>
  formatDate(draftedAt, {
    month: 'long',
    day: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
    hour12: false,
  })

/** By then the visit has been, or the summary tells of another time. */
const KEPT_FOR_MS = 7 * 24 * 60 * 60 * 1000

const keyOf = (userId: string | null) => `visit_summary_draft:${userId}`

const inTurn = createQueue()

export const keepDraft = (session: AccountSession, kept: KeptDraft) =>
  inTurn(async () => {
    assertAccountSession(session)
    await keyValue.set(keyOf(session.userId), JSON.stringify(kept))
  })

export const readKeptDraft = ({ userId }: AccountSession): Promise<KeptDraft | null> =>
  inTurn(async () => {
    const kept = parseStoredJson(await keyValue.get(keyOf(userId)))
    if (!isRecord(kept)) return null
    const { options, ...draft } = kept as KeptDraft
    if (clock.now() - draft.draftedAt < KEPT_FOR_MS)
      return { ...draft, options: { ...DEFAULT_EXPORT_OPTIONS, ...options } }
    await keyValue.remove(keyOf(userId))
    return null
  })

/** When the person gives it up, and when they sign out. */
export const forgetKeptDraft = ({ userId }: AccountSession) =>
  inTurn(() => keyValue.remove(keyOf(userId)))
