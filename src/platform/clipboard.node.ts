import type { Clipboard } from '@/platform/clipboard.types'

export const clipboard: Clipboard = { write: async () => {} }
