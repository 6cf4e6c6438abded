import { useEffect, useState } from 'react'
import { Animated } from 'react-native'
import { nativeDriver } from '@/platform/animation'
import { t } from '@/ui/locale'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'
import { AnimatedText } from '@/ui/text'
import { C, M } from '@/ui/tokens'

interface CompletionCheckProps {
  /** "Completed" where none is given; null leaves the tick alone. */
  label?: string | null
}

/** A tick that springs up where something has just been finished. */
export function CompletionCheck({ label = t('today.completed') }: CompletionCheckProps) {
  const still = useReduceMotionEnabled()
  const [{ shown, appearing }] = useState(() => createAppearance(still ? 1 : 0))
  useEffect(() => {
    if (still) return shown.setValue(1)
    const appear = Animated.spring(shown, {
      toValue: 1,
      ...M.spring.completion,
      useNativeDriver: nativeDriver,
    })
    appear.start()
    return () => appear.stop()
  }, [shown, still])
  return <AnimatedText style={appearing}>{label ? `  ✓ ${label}` : '  ✓'}</AnimatedText>
}

function createAppearance(from: number) {
  const shown = new Animated.Value(from)
  return { shown, appearing: { color: C.sage, opacity: shown, transform: [{ scale: shown }] } }
}
