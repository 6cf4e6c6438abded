import { syncDuties } from '@/backup-sync/account-duties'
import { exportDuties } from '@/export/account-duties'
import { medicationDuties } from '@/medications/account-duties'
import type { Sql } from '@/platform/database.types'
import { reportDuties } from '@/reports/account-duties'
import type { AccountDuties, SignedInAccount } from '@/store/account-duties'
import type { AccountSession } from '@/store/account-session'

/** Each room with duties to an account adds them here. */
const rooms: readonly AccountDuties[] = [reportDuties, medicationDuties, syncDuties, exportDuties]

export function startSignedInWork(account: SignedInAccount) {
  for (const room of rooms) room.start?.(account)
}

export function stopSignedInWork() {
  for (const room of rooms) room.stop?.()
}

export function tellSignedOut() {
  for (const room of rooms) room.signedOut?.()
}

/** Never fails: one room keeps no other from it. */
export async function forgetUnfinished(session: AccountSession) {
  await Promise.allSettled(rooms.map((room) => room.forgetUnfinished?.(session)))
}

export async function forgetPerson() {
  await Promise.all(rooms.map((room) => room.forgetPerson?.()))
}

export async function findFilesOfRooms(record: Sql): Promise<string[]> {
  const found = await Promise.all(rooms.map((room) => room.findFiles?.(record) ?? []))
  return found.flat()
}
