import type { User } from '@/account/auth-api'
import { getCurrentUserId } from '@/store/local-db'
import { publishLegacyRecovery } from '@/store/legacy-recovery-status'

/**
 * Changes to the stored record that earlier versions left to be made, in the order they build on each
 * other. Each keeps its own once-only mark.
 */
const migrations: (() => Promise<unknown>)[] = []

/** Starts what an account needs once the service has confirmed it; nothing waits for it. */
export async function startAuthenticatedPostBackupWork(user: User) {
  for (const migrate of migrations) {
    // The next sign-in tries a failed one again.
    await migrate().catch(() => {})
  }
  if (getCurrentUserId() === user.id) publishLegacyRecovery(user.id)
}
