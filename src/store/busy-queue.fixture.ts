import { setTimeout as wait } from 'node:timers/promises'
import { runSerializedLocalWrite } from '@/store/write-queue'

/**
 * Begins the work while another write has its turn. That one writes only after the work has done all that waits for
 * no turn: what it has read by then is out of date.
 */
export async function beginBefore<Result>(
  write: () => Promise<unknown>,
  work: () => Promise<Result>,
): Promise<Result> {
  let letWrite = () => {}
  const hasBegun = new Promise<void>((resolve) => (letWrite = resolve))
  const written = runSerializedLocalWrite(() => hasBegun.then(write))
  const outcome = work()
  await wait(30)
  letWrite()
  await written
  return outcome
}
