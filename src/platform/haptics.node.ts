import type { HapticEffect, HapticsDevice } from '@/platform/haptics.types'

/** What has been played, oldest first. A test empties it with `length = 0`. */
export const playedHaptics: HapticEffect[] = []

export const hapticsDevice: HapticsDevice = {
  available: true,
  play: async (effect) => void playedHaptics.push(effect),
}
