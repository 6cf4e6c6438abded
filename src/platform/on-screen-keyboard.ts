import { Keyboard } from 'react-native'
import type { OnScreenKeyboard } from '@/platform/on-screen-keyboard.types'

const SHEET_HAS_ARRIVED_MS = 350

export const onScreenKeyboard: OnScreenKeyboard = {
  raiseFor(field) {
    field.focus()
    // The system refuses the keyboard to a window that has only just opened, and doesn't say when it may have it.
    const again = setTimeout(() => {
      if (!field.isFocused() || Keyboard.isVisible()) return
      field.blur()
      field.focus()
    }, SHEET_HAS_ARRIVED_MS)
    return () => clearTimeout(again)
  },
}
