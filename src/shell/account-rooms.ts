import { syncDuties } from '@/backup-sync/account-duties'
import { medicationDuties } from '@/medications/account-duties'
import type { Sql } from '@/platform/database.types'
import { reportDuties } from '@/reports/account-duties'
import type { AccountDuties, SignedInAccount } from '@/store/account-duties'

/** Each room with duties to an account adds them here. */
const rooms: readonly AccountDuties[] = [reportDuties, medicationDuties, syncDuties]

export function startSignedInWork(account: SignedInAccount) {
  for (const room of rooms) room.start?.(account)
}

export function stopSignedInWork() {
  for (const room of rooms) room.stop?.()
}

export function tellSignedOut() {
  for (const room of rooms) room.signedOut?.()
}

export async function forgetPerson() {
  await Promise.all(rooms.map((room) => room.forgetPerson?.()))
}

export async function findFilesOfRooms(record: Sql): Promise<string[]> {
  const found = await Promise.all(rooms.map((room) => room.findFiles?.(record) ?? []))
  return found.flat()
}
