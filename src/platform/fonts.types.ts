export interface Fonts {
  /** Resolves when text can be drawn in the app's fonts, or when they took too long: never fails. */
  load(): Promise<void>
}
