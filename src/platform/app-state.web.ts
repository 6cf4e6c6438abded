import type { AppState } from '@/platform/app-state.types'

const isInForeground = () => document.visibilityState === 'visible'

export const appState: AppState = {
  isInForeground,
  subscribe(listener) {
    const pass = () => listener(isInForeground())
    document.addEventListener('visibilitychange', pass)
    return () => document.removeEventListener('visibilitychange', pass)
  },
}
