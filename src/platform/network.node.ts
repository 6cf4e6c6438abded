import type { Network } from '@/platform/network.types'

const listeners = new Set<(online: boolean) => void>()
let online = true

export const network: Network = {
  isOnline: async () => online,
  subscribe(listener) {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
}

export function setOnline(value: boolean) {
  online = value
  for (const listener of listeners) listener(value)
}
