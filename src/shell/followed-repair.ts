import { appState } from '@/platform/app-state'

/** Follows the repair of the account's lab history. Gives the way to stop. */
export function followLabHistoryRepair(userId: string) {
  let isStopped = false
  let stop = () => {}
  // The first screen does without its code. Where that can't be had, the next start of the app tries again.
  import('@/lab-repair/repair-coordinator')
    .then(({ startLabHistoryRepairCoordinator, refreshLabHistoryRepair }) => {
      if (isStopped) return
      const stopFollowing = startLabHistoryRepairCoordinator(userId)
      const unsubscribe = appState.subscribe((inForeground) => {
        if (inForeground) void refreshLabHistoryRepair()
      })
      stop = () => {
        unsubscribe()
        stopFollowing()
      }
    })
    .catch(() => {})
  return () => {
    isStopped = true
    stop()
  }
}
