export interface Network {
  /** False only where there is surely no connection. Whether the service answers, only a request tells. */
  isOnline(): Promise<boolean>
  subscribe(listener: (online: boolean) => void): () => void
}
