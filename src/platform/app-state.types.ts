/**
 * On the phone the app is in the background also behind its own camera, its pickers, the share sheet and the
 * system's questions: coming back is no reason to lock, to load anew or to clear a form.
 */
export interface AppState {
  isInForeground(): boolean
  subscribe(listener: (inForeground: boolean) => void): () => void
}
