import Constants from 'expo-constants'
import type { CodeOrigin } from '@/platform/code-origin.types'

export const codeOrigin: CodeOrigin = {
  page: null,
  developmentHost: __DEV__ ? (Constants.expoConfig?.hostUri ?? null) : null,
}
