import { type ComponentRef, useEffect, useState } from 'react'
import { Animated, Easing, type View } from 'react-native'
import {
  usePanGesture,
  usePinchGesture,
  useSimultaneousGestures,
} from 'react-native-gesture-handler'
import type { PictureSize } from '@/platform/pictures.types'
import { wheel } from '@/platform/wheel'
import { AT_FIRST, keepInView, type PhotoPlace, pinchAt, zoomAt } from '@/reports/photos/photo-zoom'

const SETTLE_MS = 240
const GLIDE_MS = 600

/**
 * Moves and scales a photo under fingers, mouse and wheel. Where it lies stays known for as long as the screen is
 * there, also while nobody looks at it.
 */
export function usePhotoZoom(photo: string | null, frame: PictureSize, ratio: number) {
  const [motion] = useState(createMotion)
  const { width, height } = frame
  const keep = (place: PhotoPlace) => keepInView(place, frame, ratio)

  useEffect(() => motion.show(AT_FIRST), [motion, photo])
  useEffect(() => {
    motion.show(keepInView(motion.grab(), { width, height }, ratio))
  }, [motion, width, height, ratio])

  const pinch = usePinchGesture({
    disableReanimated: true,
    onUpdate: ({ scaleChange, focalX: x, focalY: y }) =>
      motion.show(pinchAt(motion.grab(), scaleChange, { x, y })),
    onDeactivate: () => motion.glide(keep(motion.grab()), SETTLE_MS),
  })
  const pan = usePanGesture({
    disableReanimated: true,
    averageTouches: true,
    onUpdate({ changeX, changeY }) {
      const { x, y, scale } = motion.grab()
      motion.show({ x: x + changeX, y: y + changeY, scale })
    },
    onDeactivate({ velocityX, velocityY }) {
      const { x, y, scale } = motion.grab()
      // At this distance the glide begins as fast as the finger left.
      const seconds = GLIDE_MS / 1000 / 3
      const end = { x: x + velocityX * seconds, y: y + velocityY * seconds, scale }
      motion.glide(keep(end), GLIDE_MS)
    },
  })
  const gesture = useSimultaneousGestures(pinch, pan)

  const [view, setView] = useState<ComponentRef<typeof View> | null>(null)
  useEffect(() => {
    if (!view) return
    return wheel.subscribe(view, (point, factor) => {
      const place = zoomAt(motion.grab(), factor, point)
      motion.show(keepInView(place, { width, height }, ratio))
    })
  }, [view, motion, width, height, ratio])

  return { gesture, frameRef: setView, transform: motion.transform }
}

function createMotion() {
  const axes = {
    x: new Animated.Value(AT_FIRST.x),
    y: new Animated.Value(AT_FIRST.y),
    scale: new Animated.Value(AT_FIRST.scale),
  }
  const names = ['x', 'y', 'scale'] as const
  return {
    transform: [{ translateX: axes.x }, { translateY: axes.y }, { scale: axes.scale }],
    /** Stops the photo and tells where it is. */
    grab() {
      const place = { ...AT_FIRST }
      for (const name of names) axes[name].stopAnimation((value) => (place[name] = value))
      return place
    },
    show(place: PhotoPlace) {
      for (const name of names) axes[name].setValue(place[name])
    },
    glide(place: PhotoPlace, duration: number) {
      const easing = Easing.out(Easing.cubic)
      for (const name of names) {
        const toValue = place[name]
        Animated.timing(axes[name], { toValue, duration, easing, useNativeDriver: false }).start()
      }
    },
  }
}
