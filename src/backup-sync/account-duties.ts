import type { AccountDuties } from '@/store/account-duties'

interface Running {
  userId: string
  stop?: () => void
}

let running: Running | null = null

function stop() {
  running?.stop?.()
  running = null
}

export const syncDuties: AccountDuties = {
  start({ userId, cloudBackupEnabled, isBlocked }) {
    const isWanted = cloudBackupEnabled && !isBlocked
    // It notices by itself when the person comes back.
    if (isWanted && running?.userId === userId) return
    stop()
    if (!isWanted) return
    const started: Running = { userId }
    running = started
    // The first screen does without its code. Where that can't be had, the next return to the app tries again.
    import('@/backup-sync/on-demand-sync').then(
      ({ startOnDemandSync }) => {
        if (running === started) started.stop = startOnDemandSync(userId)
      },
      () => {
        if (running === started) running = null
      },
    )
  },
  stop,
}
