import type { User } from '@/account/auth-api'
import { getCurrentUserId } from '@/store/local-db'
import { runAllLabTrendsMigration } from '@/reports/all-lab-trends-migration'
import { publishLegacyRecovery } from '@/store/legacy-recovery-status'
import { runUserMetricGroupingMigration } from '@/user-metrics/grouping-migration'
import {
  runKnownAutoantibodyGroupingMigration,
  runStableIndicatorGroupingMigration,
} from '@/user-metrics/knowledge-project-migration'

/**
 * Changes to the stored record that earlier versions left to be made, in the order they build on each
 * other. Each keeps its own once-only mark.
 */
const migrations: (() => Promise<unknown>)[] = [
  runAllLabTrendsMigration,
  runUserMetricGroupingMigration,
  runKnownAutoantibodyGroupingMigration,
  runStableIndicatorGroupingMigration,
]

/** Starts what an account needs once the service has confirmed it; nothing waits for it. */
export async function startAuthenticatedPostBackupWork(user: User) {
  for (const migrate of migrations) {
    // The next sign-in tries a failed one again.
    await migrate().catch(() => {})
  }
  if (getCurrentUserId() === user.id) publishLegacyRecovery(user.id)
}
