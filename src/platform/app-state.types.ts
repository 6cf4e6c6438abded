export interface AppState {
  isInForeground(): boolean
  subscribe(listener: (inForeground: boolean) => void): () => void
}
