/** The phone's own way back: its button, or the gesture that stands for it. */
export interface BackButton {
  /**
   * Takes every press until the returned function is called. Of several listeners the newest one is
   * told; with none, the system goes back by itself.
   */
  subscribe(listener: () => void): () => void
  /** Shows a few words for a moment. */
  tell(text: string): void
  leaveApp(): void
}
