type ArrivalCheck = (userId: string) => Promise<boolean>

/** Without backup and sync there is nothing to wait for. */
let check: ArrivalCheck = async () => true

/** To be called once at start by whoever brings the record onto a new phone. */
export function provideRecordArrival(hasArrived: ArrivalCheck) {
  check = hasArrived
}

/**
 * Whether all that the account has elsewhere is on this phone. Work that completes the record by itself waits
 * for that: on a new phone it would make rows a second time that are still on their way.
 */
export function hasWholeRecordArrived(userId: string) {
  return check(userId)
}
