export interface SignedInAccount {
  userId: string
  /** As the service has confirmed it. */
  cloudBackupEnabled: boolean
  /** A backup must come first: the screens wait, and so does all that would write to the record. */
  isBlocked: boolean
}

/** What a room does beside its screens for as long as an account is signed in. */
export interface SignedInWork {
  /** Called anew whenever something of the account changes; returns the way to stop. */
  start(account: SignedInAccount): () => void
  /** On every return of the app to the foreground. */
  resume?(): void
}

/** Each room with such work adds it here: sync, the reports' runner, the repair, reminders. */
export const signedInWork: readonly SignedInWork[] = []
