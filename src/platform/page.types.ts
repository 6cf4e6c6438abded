/** The browser's page around the app; on a phone there is none. */
export interface Page {
  /** Gives the page what phones have by themselves: the app's fonts, and focus frames in its colour. */
  prepare(accentColor: string): void
  /** Tells the language of the texts, by which browsers choose the shape of a Chinese character. */
  setLanguage(code: string): void
  /** After a screen has failed: shows the app again from its first screen, and not on the same one. */
  beginAgain(drawAgain: () => Promise<void>): void
  /** Loads the newest version of the app, which phones have to install. */
  loadAnew(): void
}
