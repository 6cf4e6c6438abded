import { useEffect, useMemo, useState } from 'react'
import { Animated } from 'react-native'
import {
  type PanGestureConfig,
  type PinchGestureConfig,
  usePanGesture,
  usePinchGesture,
  useSimultaneousGestures,
} from 'react-native-gesture-handler'
import type { MaskEditor } from '@/capture/privacy-mask/mask-editor'
import { nativeDriver } from '@/platform/animation'
import { L } from '@/ui/tokens'

const { sampleDistance, zoomResetDurationMs } = L.privacyMask

/** One finger paints, two zoom and move the picture. */
export function useMaskGestures(editor: MaskEditor, enabled: boolean) {
  // For each new object the library would set up the gestures anew.
  const settings = useMemo(() => describeGestures(editor, enabled), [editor, enabled])
  const paint = usePanGesture(settings.paint)
  const pinch = usePinchGesture(settings.pinch)
  const pan = usePanGesture(settings.pan)
  return useSimultaneousGestures(paint, pinch, pan)
}

function describeGestures(editor: MaskEditor, enabled: boolean) {
  const common = { enabled, disableReanimated: true }
  let touched = { x: 0, y: 0 }
  const follow = (point: { x: number; y: number }) =>
    editor.continueStroke(point, Math.hypot(point.x - touched.x, point.y - touched.y))
  const paint: PanGestureConfig = {
    ...common,
    maxPointers: 1,
    minDistance: sampleDistance,
    onBegin: ({ x, y }) => {
      touched = { x, y }
    },
    // A quick finger is far from its first letter by the time that it counts as moving.
    onActivate: (event) => {
      editor.startStroke(touched)
      follow(event)
    },
    onUpdate: follow,
    onDeactivate: ({ canceled }) => editor.endStroke(!canceled),
  }
  const pinch: PinchGestureConfig = {
    ...common,
    onActivate: ({ focalX, focalY }) => editor.startPinch({ x: focalX, y: focalY }),
    onUpdate: ({ scale, focalX, focalY }) => editor.movePinch(scale, { x: focalX, y: focalY }),
    onDeactivate: editor.endPinch,
  }
  const pan: PanGestureConfig = {
    ...common,
    minPointers: 2,
    maxPointers: 2,
    onUpdate: ({ changeX, changeY }) => editor.pan(changeX, changeY),
  }
  return { paint, pinch, pan }
}

/** Follows the zoom without drawing the picture or its masks anew. */
export function useZoomStyle(editor: MaskEditor) {
  const [{ scale, x, y }] = useState(() => ({
    scale: new Animated.Value(1),
    x: new Animated.Value(0),
    y: new Animated.Value(0),
  }))
  useEffect(() => {
    let shown = editor.getState().viewport
    return editor.subscribe(() => {
      const { viewport } = editor.getState()
      if (viewport === shown) return
      shown = viewport
      if (!viewport.glides) {
        scale.setValue(viewport.scale)
        x.setValue(viewport.x)
        y.setValue(viewport.y)
        return
      }
      const glide = (value: Animated.Value, toValue: number) =>
        Animated.timing(value, {
          toValue,
          duration: zoomResetDurationMs,
          useNativeDriver: nativeDriver,
        })
      Animated.parallel([
        glide(scale, viewport.scale),
        glide(x, viewport.x),
        glide(y, viewport.y),
      ]).start()
    })
  }, [editor, scale, x, y])
  return { transform: [{ translateX: x }, { translateY: y }, { scale }] }
}
