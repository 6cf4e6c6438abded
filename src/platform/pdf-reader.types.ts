export interface PdfReader {
  /** Shows a PDF of this phone in the program that the person reads such files with. Fails where none can. */
  open(uri: string, title: string): Promise<void>
}
