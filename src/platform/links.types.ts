export interface Links {
  /** Hands an address to the system's program for it; fails when there is none. */
  open(address: string): Promise<void>
  /** False in the browser, where an app has no page in the system settings. */
  readonly hasAppSettings: boolean
  /** The app's own page in the system settings; fails where there is none. */
  openAppSettings(): Promise<void>
}
