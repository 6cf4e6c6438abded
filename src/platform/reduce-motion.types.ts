/** The system's setting for people whom movement disturbs. */
export interface ReduceMotion {
  read(): Promise<boolean>
  subscribe(listener: (enabled: boolean) => void): () => void
}
