/** Only one window of a browser can have the record, and it can be closed at any moment; a phone has but one. */
export interface AppWindow {
  /** Takes the app for as long as this window stands. While another one has it, this waits until that one goes. */
  take(): Promise<void>
  /**
   * Until the returned function is called: whoever closes the window or loads it anew while something is unsaved is
   * asked first.
   */
  holdWhile(isUnsaved: () => boolean): () => void
}
