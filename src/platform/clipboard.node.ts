import type { Clipboard } from '@/platform/clipboard.types'

let content = ''

export const clipboard: Clipboard = {
  write: async (text) => void (content = text),
}

export const readClipboard = () => content
