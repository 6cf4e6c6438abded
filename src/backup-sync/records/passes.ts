import type { RecordSyncResult } from '@/backup-sync/records/sync-failures'
import { clock } from '@/platform/clock'
import type { AccountSession } from '@/store/account-session'

interface Pass {
  scope: 'records' | 'assets'
  session: AccountSession
  result: Promise<RecordSyncResult>
}

let passes: readonly Pass[] = []

/** Accounts that the service has asked to wait, with what it was that failed, and when. */
const pauses = new Map<string | null, { since: number; result: RecordSyncResult }>()

/**
 * One pass of each kind runs at a time: whoever asks meanwhile gets its outcome. None runs before the time that the
 * service has named, whoever asks for it.
 */
export function sharePass(
  scope: Pass['scope'],
  session: AccountSession,
  run: () => Promise<RecordSyncResult>,
): Promise<RecordSyncResult> {
  const current = passes.find((pass) => pass.scope === scope && pass.session === session)
  if (current) return current.result
  const result = runUnlessPaused(session, run).finally(() => {
    passes = passes.filter((pass) => pass.result !== result)
  })
  passes = [...passes, { scope, session, result }]
  return result
}

async function runUnlessPaused({ userId }: AccountSession, run: () => Promise<RecordSyncResult>) {
  const pause = pauses.get(userId)
  const passedMs = pause ? clock.now() - pause.since : 0
  const leftMs = (pause?.result.retryAfterMs ?? 0) - passedMs
  // Less than no time has passed where the person has set the clock back.
  if (pause && leftMs > 0 && passedMs >= 0)
    return { ...pause.result, retryAfterMs: leftMs, uploaded: 0, downloaded: 0 }
  const result = await run()
  if (result.retryAfterMs) pauses.set(userId, { since: clock.now(), result })
  return result
}

/** Resolves when no pass of the account is under way. */
export async function waitForRecordSync(userId: string): Promise<void> {
  for (const scope of ['records', 'assets']) {
    const ofAccount = passes.filter(
      (pass) => pass.scope === scope && pass.session.userId === userId,
    )
    await Promise.all(ofAccount.map(({ result }) => result))
  }
}
