export interface Network {
  /** False only where there is surely no connection. Whether the service answers, only a request tells. */
  isOnline(): Promise<boolean>
  /** Also calls back when another network takes over, which may reach what the last one didn't. */
  subscribe(listener: (online: boolean) => void): () => void
}
