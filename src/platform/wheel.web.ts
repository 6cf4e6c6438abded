import type { Wheel } from '@/platform/wheel.types'

const PIXELS_A_LINE = 16

export const wheel: Wheel = {
  subscribe(view, onZoom) {
    const element = view as unknown as HTMLElement
    function turn(event: WheelEvent) {
      event.preventDefault()
      const { left, top } = element.getBoundingClientRect()
      const pixels = event.deltaMode === 0 ? event.deltaY : event.deltaY * PIXELS_A_LINE
      // A pinch on a touchpad arrives as a turn with this key, and in much smaller steps.
      const speed = event.ctrlKey ? 0.01 : 0.002
      onZoom({ x: event.clientX - left, y: event.clientY - top }, Math.exp(-pixels * speed))
    }
    element.addEventListener('wheel', turn, { passive: false })
    return () => element.removeEventListener('wheel', turn)
  },
}
