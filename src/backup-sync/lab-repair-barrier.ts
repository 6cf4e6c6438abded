import { keyValue } from '@/platform/key-value'

/** Accounts whose repair is about to begin, from before that is stored. */
const repairing = new Set<string>()

export function labRepairCloudBarrierKey(userId: string) {
  return `cloud_backup_lab_repair_barrier_v1:${userId}`
}

/** Nothing may be sent while a repair rewrites the saved reports. What can't be read counts as such a repair. */
export async function isLabRepairCloudBarrierActive(userId: string): Promise<boolean> {
  if (repairing.has(userId)) return true
  const stored = await keyValue.get(labRepairCloudBarrierKey(userId)).catch(() => 'active')
  return stored === 'active'
}

export async function raiseLabRepairCloudBarrier(userId: string) {
  repairing.add(userId)
  const key = labRepairCloudBarrierKey(userId)
  // Asked for every few seconds while a repair goes on.
  if ((await keyValue.get(key)) !== 'active') await keyValue.set(key, 'active')
}

export async function lowerLabRepairCloudBarrier(userId: string) {
  await keyValue.remove(labRepairCloudBarrierKey(userId))
  repairing.delete(userId)
}
