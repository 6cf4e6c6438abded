import type { Sql } from '@/platform/database.types'
import type { AccountSession } from '@/store/account-session'

export interface SignedInAccount {
  userId: string
  /** As the service has confirmed it. */
  cloudBackupEnabled: boolean
  /** A backup must come first: the screens wait, and so does all that would write to the record. */
  isBlocked: boolean
}

/** What a room does for an account beside its screens. `shell/account-rooms.ts` lists the rooms with such duties. */
export interface AccountDuties {
  /** Called anew whenever something of the account changes, and on every return of the app to the foreground. */
  start?(account: SignedInAccount): void
  /** The account is left, or its screens wait. */
  stop?(): void
  /** Nobody is signed in, neither after a sign-out nor since the app was opened. */
  signedOut?(): void
  /**
   * The person has signed out: removes what they have left unfinished beside their record. Whose session has merely
   * ended finds that again.
   */
  forgetUnfinished?(session: AccountSession): Promise<void>
  /**
   * The account is deleted: removes what the phone keeps about the person beside their record, under a name that
   * doesn't end in their id.
   */
  forgetPerson?(): Promise<void>
  /**
   * The account is deleted: gives the record's files in directories of all accounts. Those that a column named
   * "…uri" leads to are known already.
   */
  findFiles?(record: Sql): Promise<string[]>
}
