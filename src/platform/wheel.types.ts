import type { ComponentRef } from 'react'
import type { View } from 'react-native'

/** The wheel of a mouse, and two fingers on a touchpad. */
export interface Wheel {
  /**
   * Tells of each turn over the view where in it the pointer is, and by which factor to zoom. The page itself then
   * neither scrolls nor zooms. The returned function ends it.
   */
  subscribe(
    view: ComponentRef<typeof View>,
    onZoom: (point: { x: number; y: number }, factor: number) => void,
  ): () => void
}
