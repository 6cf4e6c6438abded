import type { ShareSheet } from '@/platform/share-sheet.types'

/** A browser saves files itself. */
export const shareSheet: ShareSheet = {
  async sharePdf() {
    throw new Error('SHARING_NOT_SUPPORTED')
  },
}
