import { startOnDemandSync } from '@/backup-sync/on-demand-sync'
import type { AccountDuties } from '@/store/account-duties'

let running: { userId: string; stop: () => void } | null = null

function stop() {
  running?.stop()
  running = null
}

export const syncDuties: AccountDuties = {
  start({ userId, cloudBackupEnabled, isBlocked }) {
    const isWanted = cloudBackupEnabled && !isBlocked
    // It notices by itself when the person comes back.
    if (isWanted && running?.userId === userId) return
    stop()
    if (isWanted) running = { userId, stop: startOnDemandSync(userId) }
  },
  stop,
}
