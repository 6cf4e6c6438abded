export interface AppInfo {
  /** "1.4.0", or "" when the system tells none. */
  readonly versionName: string
  /** "27", or "" when the system tells none. */
  readonly buildNumber: string
}
