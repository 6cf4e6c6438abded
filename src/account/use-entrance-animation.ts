import { useEffect, useState } from 'react'
import { Animated, Easing } from 'react-native'
import { nativeDriver } from '@/platform/animation'
import { easeOut } from '@/ui/motion'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'

const overshoot = Easing.out(Easing.back(1.08))

/** Lets a screen of the brand come in part by part. Another `key` plays it again. */
export function useEntranceAnimation(key?: string | number) {
  const still = useReduceMotionEnabled()
  const [{ values, styles }] = useState(() => createEntrance(still ? 1 : 0))
  useEffect(() => {
    for (const value of Object.values(values)) value.setValue(still ? 1 : 0)
    if (still) return
    const entrance = Animated.parallel([
      bringIn(values.wash, 1400, 0),
      bringIn(values.mark, 750, 80, overshoot),
      bringIn(values.title, 600, 280),
      bringIn(values.body, 600, 400),
      bringIn(values.actions, 600, 540),
    ])
    entrance.start()
    return () => entrance.stop()
  }, [values, still, key])
  return styles
}

function bringIn(value: Animated.Value, duration: number, delay: number, easing = easeOut) {
  const timing = { toValue: 1, duration, delay, easing, useNativeDriver: nativeDriver }
  return Animated.timing(value, timing)
}

function createEntrance(from: number) {
  const part = () => new Animated.Value(from)
  const values = { wash: part(), mark: part(), title: part(), body: part(), actions: part() }
  const scale = values.mark.interpolate({ inputRange: [0, 1], outputRange: [0.84, 1] })
  const styles = {
    wash: { opacity: values.wash },
    mark: { opacity: values.mark, transform: [{ scale }] },
    title: riseWith(values.title),
    body: riseWith(values.body),
    actions: riseWith(values.actions),
  }
  return { values, styles }
}

function riseWith(value: Animated.Value) {
  const translateY = value.interpolate({ inputRange: [0, 1], outputRange: [14, 0] })
  return { opacity: value, transform: [{ translateY }] }
}
