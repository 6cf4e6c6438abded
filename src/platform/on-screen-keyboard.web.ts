import type { OnScreenKeyboard } from '@/platform/on-screen-keyboard.types'

export const onScreenKeyboard: OnScreenKeyboard = {
  raiseFor(field) {
    field.focus()
    return () => {}
  },
}
