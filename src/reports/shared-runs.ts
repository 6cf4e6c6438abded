import { type AccountSession, captureAccountSession } from '@/store/account-session'

/** Makes work that runs once at a time for each account: whoever asks meanwhile gets the same outcome. */
export function shareRuns<Result>(work: (session: AccountSession) => Promise<Result>) {
  const runs = new Map<AccountSession, Promise<Result>>()

  return function run(): Promise<Result> {
    const session = captureAccountSession()
    const current = runs.get(session) ?? work(session).finally(() => runs.delete(session))
    runs.set(session, current)
    return current
  }
}
