/** Only one window of a browser can have the record; on a phone there is only one. */
export interface AppWindow {
  /** Takes the app for as long as this window stands. While another one has it, this waits until that one goes. */
  take(): Promise<void>
}
