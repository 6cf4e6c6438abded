import type { TextInputInstance } from 'react-native'

export interface OnScreenKeyboard {
  /** Puts the cursor into the field of a sheet that has just opened. Returns the way to give up. */
  raiseFor(field: TextInputInstance): () => void
}
