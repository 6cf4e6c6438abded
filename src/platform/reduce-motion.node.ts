import type { ReduceMotion } from '@/platform/reduce-motion.types'

const listeners = new Set<(enabled: boolean) => void>()
let enabled = false

export const reduceMotion: ReduceMotion = {
  read: async () => enabled,
  subscribe(listener) {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
}

export function setReduceMotion(value: boolean) {
  enabled = value
  for (const listener of listeners) listener(value)
}
