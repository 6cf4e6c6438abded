import { setStringAsync } from 'expo-clipboard'
import type { Clipboard } from '@/platform/clipboard.types'

export const clipboard: Clipboard = {
  async write(text) {
    if (!(await setStringAsync(text))) throw new Error('CLIPBOARD_REFUSED')
  },
}
