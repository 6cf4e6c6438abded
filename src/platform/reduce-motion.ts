import { AccessibilityInfo } from 'react-native'
import type { ReduceMotion } from '@/platform/reduce-motion.types'

export const reduceMotion: ReduceMotion = {
  read: () => AccessibilityInfo.isReduceMotionEnabled(),
  subscribe(listener) {
    const subscription = AccessibilityInfo.addEventListener('reduceMotionChanged', listener)
    return () => subscription.remove()
  },
}
