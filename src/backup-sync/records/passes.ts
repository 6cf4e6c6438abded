import type { RecordSyncResult } from '@/backup-sync/records/sync-failures'
import type { AccountSession } from '@/store/account-session'

interface Pass {
  scope: 'records' | 'assets'
  session: AccountSession
  result: Promise<RecordSyncResult>
}

let passes: readonly Pass[] = []

/** One pass of each kind runs at a time: whoever asks meanwhile gets its outcome. */
export function sharePass(
  scope: Pass['scope'],
  session: AccountSession,
  run: () => Promise<RecordSyncResult>,
): Promise<RecordSyncResult> {
  const current = passes.find((pass) => pass.scope === scope && pass.session === session)
  if (current) return current.result
  const result = run().finally(() => {
    passes = passes.filter((pass) => pass.result !== result)
  })
  passes = [...passes, { scope, session, result }]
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
