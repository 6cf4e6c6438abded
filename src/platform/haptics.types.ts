export type HapticEffect = 'light' | 'medium' | 'heavy' | 'success' | 'warning' | 'error'

export interface HapticsDevice {
  play(effect: HapticEffect): Promise<void>
}
