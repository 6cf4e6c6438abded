import type { ShareSheet } from '@/platform/share-sheet.types'

/** The files that were shared, oldest first. */
export const sharedPdfs: string[] = []

export const shareSheet: ShareSheet = {
  async sharePdf(uri) {
    sharedPdfs.push(uri)
  },
}
