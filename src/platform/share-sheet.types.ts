export interface ShareSheet {
  /**
   * Offers a PDF to the person's other apps, which see the file's own name. They may still read it after this has
   * ended.
   */
  sharePdf(uri: string, title: string): Promise<void>
}
