import type { HapticsDevice } from '@/platform/haptics.types'

export const hapticsDevice: HapticsDevice = {
  available: false,
  play: async () => {},
}
