import { useEffect, useRef } from 'react'
import type { TextInputInstance } from 'react-native'
import { onScreenKeyboard } from '@/platform/on-screen-keyboard'

/** For the field in which one types first when a sheet opens: `autoFocus` would bring no keyboard on a phone. */
export function useKeyboardAtOpening() {
  const field = useRef<TextInputInstance>(null)
  useEffect(() => (field.current ? onScreenKeyboard.raiseFor(field.current) : undefined), [])
  return field
}
