export type NotificationData = Record<string, unknown>

/** Reminders that the phone itself shows, also while the app is closed. */
export interface Notifications {
  readonly available: boolean
  /** From now on the system shows those that come while the app is open too: with sound, never a badge. */
  presentWhileOpen(): void
  /** Called with a notification's data when the person taps it while the app runs. */
  subscribeTaps(listener: (data: NotificationData) => void): () => void
  /** The data of the notification whose tap started the app, or null. */
  launchTap(): NotificationData | null
  /** The identifiers of all that are still to come. */
  scheduled(): Promise<string[]>
  cancel(identifier: string): Promise<void>
}
