import { shareAsync } from 'expo-sharing'
import type { ShareSheet } from '@/platform/share-sheet.types'

export const shareSheet: ShareSheet = {
  sharePdf: (uri, dialogTitle) =>
    shareAsync(uri, { mimeType: 'application/pdf', UTI: 'com.adobe.pdf', dialogTitle }),
}
