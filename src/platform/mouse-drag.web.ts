import type { MouseDrag } from '@/platform/mouse-drag.types'

export const mouseDrag: MouseDrag = {
  subscribe(view) {
    const element = view.getScrollableNode() as unknown as HTMLElement
    function move(event: PointerEvent) {
      if (event.pointerType === 'mouse' && event.buttons === 1)
        element.scrollLeft -= event.movementX
    }
    element.addEventListener('pointermove', move)
    return () => element.removeEventListener('pointermove', move)
  },
}
