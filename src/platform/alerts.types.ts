export interface AlertButton {
  text: string
  style?: 'default' | 'cancel' | 'destructive'
  /** Called when the button is pressed, before the promise of `show` settles. */
  onPress?: () => void
}

export interface ShownAlert {
  readonly title: string
  readonly message: string
  /** Empty when the caller named none: the host then draws one, index 0, with its word for agreement. */
  readonly buttons: readonly AlertButton[]
}

/** A queue, first in, first out. One host in the app draws the alert that is its turn. */
export interface Alerts {
  /**
   * Shows an alert over everything else and gives the index of the pressed button, or -1 when it was
   * dismissed, which always means no. Alerts shown meanwhile wait for their turn.
   */
  show(title: string, message?: string, buttons?: readonly AlertButton[]): Promise<number>

  /** For the host: the alert to draw, the same object until it is answered, or null. */
  current(): ShownAlert | null
  /** For the host: called whenever `current` gives another answer; returns the way to stop. */
  subscribe(listener: () => void): () => void
  /**
   * For the host: the pressed button's index, or -1 when the alert was dismissed. An alert that has
   * been answered already is left alone, so a second tap never answers the next one.
   */
  answer(alert: ShownAlert, index: number): void
}
