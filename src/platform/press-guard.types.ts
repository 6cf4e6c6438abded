import type { GestureResponderEvent } from 'react-native'

/**
 * Keeps presses of fingers from what has come under them in the last moment. Keys and screen readers, which say
 * what they press, are never held up.
 */
export interface PressGuard {
  /** For a view around the whole app. */
  handlers: { onStartShouldSetResponderCapture?: (event: GestureResponderEvent) => boolean }
  /** For so long no press counts, wherever it falls. */
  ignoreAll(forMs: number): void
  /** For so long none counts at the place of the last one. */
  ignoreRepeated(forMs: number): void
  /** The last press may come again at once. */
  allowRepeated(): void
}
