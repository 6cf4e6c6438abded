export type NotificationData = Record<string, unknown>

/** Reminders that the phone itself shows, also while the app is closed. */
export interface Notifications {
  readonly available: boolean
  /** From now on the system shows those that come while the app is open too: with sound, never a badge. */
  presentWhileOpen(): void
  /** Called when the person taps a notification while the app runs. */
  subscribeTaps(listener: () => void): () => void
  /** The data of the notification that was tapped last, also of the one that started the app. Each is given once. */
  takeTap(): NotificationData | null
  /** The identifiers of all that are still to come. */
  scheduled(): Promise<string[]>
  cancel(identifier: string): Promise<void>
}
