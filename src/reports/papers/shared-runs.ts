import { type AccountSession, captureAccountSession } from '@/store/account-session'

/** Makes work that runs once at a time for each account: whoever asks meanwhile gets the same outcome. */
export function shareRuns<Options extends unknown[], Result>(
  work: (session: AccountSession, ...options: Options) => Promise<Result>,
) {
  const runs = new Map<AccountSession, Promise<Result>>()

  return function run(...options: Options): Promise<Result> {
    const session = captureAccountSession()
    const current =
      runs.get(session) ?? work(session, ...options).finally(() => runs.delete(session))
    runs.set(session, current)
    return current
  }
}
