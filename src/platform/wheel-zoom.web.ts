import type { WheelZoom } from '@/platform/wheel-zoom.types'

export const wheelZoom: WheelZoom = {
  listen(view, onZoom) {
    const element = view as unknown as HTMLElement
    function turn(event: WheelEvent) {
      // Else the browser would scroll or zoom the whole page.
      event.preventDefault()
      const { left, top } = element.getBoundingClientRect()
      const pixels =
        event.deltaMode === WheelEvent.DOM_DELTA_PIXEL ? event.deltaY : event.deltaY * 33
      // Browsers tell of fingers that part as of a wheel with "Ctrl", in far smaller steps.
      const halving = event.ctrlKey ? 80 : 400
      onZoom(2 ** (-pixels / halving), { x: event.clientX - left, y: event.clientY - top })
    }
    element.addEventListener('wheel', turn, { passive: false })
    return () => element.removeEventListener('wheel', turn)
  },
}
