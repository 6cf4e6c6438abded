export interface AppInfo {
  /** "1.4.0", or "" when the system tells none. */
  readonly versionName: string
  /** "27", or "" when the system tells none. */
  readonly buildNumber: string
  /** A package that people install themselves, so that a new one has to be offered to them. */
  readonly isPackage: boolean
}
