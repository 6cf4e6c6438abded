import { use, useEffect, useReducer, useState } from 'react'
import { Animated, Easing } from 'react-native'
import { nativeDriver } from '@/platform/animation'
import { pressGuard } from '@/platform/press-guard'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'
import { ScreenInSight } from '@/ui/screen-place'
import { nextSheetPhase } from '@/ui/sheet-phase'
import { M } from '@/ui/tokens'

const sheetIn = Easing.bezier(0.32, 0.72, 0, 1)
const sheetOut = Easing.bezier(0.4, 0, 0.2, 1)

/** Brings in what slides over the screen, and keeps it there until it has slid out again: both values go from 0 to 1. */
export function useSheetMotion(visible: boolean, onDismiss?: () => void) {
  const reduceMotion = useReduceMotionEnabled()
  const isInSight = use(ScreenInSight)
  const [slide] = useState(() => new Animated.Value(0))
  const [backdrop] = useState(() => new Animated.Value(0))
  const [phase, step] = useReducer(nextSheetPhase, visible ? 'shown' : 'gone')
  const wish = visible ? 'show' : 'hide'
  if (nextSheetPhase(phase, wish) !== phase) step(wish)

  useEffect(() => {
    if (phase !== 'shown' && phase !== 'closing') return
    // What isn't drawn can't be moved, and its motion might never end.
    if (!isInSight) {
      if (phase === 'closing') step('closed')
      return
    }
    const opens = phase === 'shown'
    const durationMs = reduceMotion ? 0 : opens ? M.duration.sheetOpen : M.duration.sheetClose
    if (opens) {
      slide.setValue(0)
      backdrop.setValue(0)
    } else {
      // On its way out it was answered already.
      pressGuard.ignoreAll(durationMs)
    }
    const toValue = opens ? 1 : 0
    const motion = Animated.parallel([
      Animated.timing(slide, {
        toValue,
        duration: durationMs,
        easing: opens ? sheetIn : sheetOut,
        useNativeDriver: nativeDriver,
      }),
      Animated.timing(backdrop, {
        toValue,
        duration: opens ? Math.round(durationMs * 0.7) : durationMs,
        easing: opens ? Easing.out(Easing.quad) : Easing.in(Easing.quad),
        useNativeDriver: nativeDriver,
      }),
    ])
    let abandoned = false
    motion.start(({ finished }) => {
      if (finished && !opens && !abandoned) step('closed')
    })
    return () => {
      abandoned = true
      motion.stop()
    }
  }, [phase, isInSight, reduceMotion, slide, backdrop])

  useEffect(() => {
    if (phase !== 'dismissed') return
    step('told')
    onDismiss?.()
  }, [phase, onDismiss])

  return { mounted: phase === 'shown' || phase === 'closing', slide, backdrop }
}
