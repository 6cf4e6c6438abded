import type { ComponentRef } from 'react'
import type { View } from 'react-native'

export interface WheelZoom {
  /**
   * Tells how much larger than before the turned wheel of a mouse wants a view's content, or two fingers on the
   * pad of a computer, and at which point of the view. Returns the way to stop.
   */
  listen(
    view: ComponentRef<typeof View>,
    onZoom: (factor: number, point: { x: number; y: number }) => void,
  ): () => void
}
