import { AppState as SystemAppState } from 'react-native'
import type { AppState } from '@/platform/app-state.types'

export const appState: AppState = {
  isInForeground: () => SystemAppState.currentState === 'active',
  subscribe(listener) {
    const subscription = SystemAppState.addEventListener('change', (state) =>
      listener(state === 'active'),
    )
    return () => subscription.remove()
  },
}
