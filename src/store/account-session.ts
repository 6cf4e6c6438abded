/** Names the account that some work began for, and how often the account had changed by then. */
export interface AccountSession {
  readonly userId: string | null
  readonly generation: number
}

let current: AccountSession = { userId: null, generation: 0 }

/** For the selection of the account in `local-db.ts` only. */
export function changeAccountSession(userId: string | null) {
  current = { userId, generation: current.generation + 1 }
}

export function captureAccountSession() {
  return current
}

/**
 * Ends work whose account is no longer the selected one. A sign-out followed by a sign-in of the same
 * account counts as a change too: what began before it never becomes valid again.
 */
export function assertAccountSession(
  session: AccountSession,
  // Not a default: an id that is missing where one was meant must not pass as the session's own.
  ...expected: [userId?: string | null]
) {
  const stands =
    session.userId &&
    expected.every((userId) => userId === session.userId) &&
    session.userId === current.userId &&
    session.generation === current.generation
  if (!stands) throw new Error('LOCAL_DB_ACCOUNT_CHANGED')
}
