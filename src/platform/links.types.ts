export interface Links {
  /** Hands an address to the system's program for it; fails when there is none. */
  open(address: string): Promise<void>
  /** The app's own page in the system settings; fails where there is none. */
  openAppSettings(): Promise<void>
}
