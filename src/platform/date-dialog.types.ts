/** Days are calendar dates, "YYYY-MM-DD". */
export interface DateDialog {
  /** Asks for a day up to the latest, beginning at the one given; null when the person chooses none. */
  pickDay(shown: string, latest: string): Promise<string | null>
}
