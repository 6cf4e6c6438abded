export type HapticEffect = 'light' | 'medium' | 'heavy' | 'success' | 'warning' | 'error'

export interface HapticsDevice {
  /** False where nothing can vibrate; `play` then does nothing. */
  readonly available: boolean
  play(effect: HapticEffect): Promise<void>
}
