/** In points, 72 to an inch. */
export interface PageSize {
  width: number
  height: number
}

/** Turns HTML into pages. No script in it runs. */
export interface Printer {
  /** Whether `toPdf` works here. A browser gives its pages to nobody but the person: there it is `print`. */
  readonly makesFiles: boolean
  /** The bytes of a PDF with pages of this size. On a phone it can happen that no answer ever comes. */
  toPdf(html: string, page: PageSize): Promise<Uint8Array>
  /** Opens the system's print dialog. Who saves the document there is offered this name for it. */
  print(html: string, name: string): Promise<void>
  /** Removes what earlier printing has left, such as the file of a run that ended on the way. */
  removeTraces(): Promise<void>
}
