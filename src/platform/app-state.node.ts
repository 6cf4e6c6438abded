import type { AppState } from '@/platform/app-state.types'

const listeners = new Set<(inForeground: boolean) => void>()
let inForeground = true

export const appState: AppState = {
  isInForeground: () => inForeground,
  subscribe(listener) {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
}

export function setInForeground(value: boolean) {
  inForeground = value
  for (const listener of listeners) listener(value)
}
