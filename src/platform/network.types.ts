export interface Network {
  /** Whether the device has a connection that may reach the service. */
  isOnline(): Promise<boolean>
  subscribe(listener: (online: boolean) => void): () => void
}
