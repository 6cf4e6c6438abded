import type { MouseDrag } from '@/platform/mouse-drag.types'

export const mouseDrag: MouseDrag = {
  subscribe(view) {
    const element = view.getScrollableNode() as unknown as HTMLElement
    // A list that is turned round is a mirror image, and scrolls as one.
    const isMirrored = new DOMMatrix(getComputedStyle(element).transform).a < 0
    function move(event: PointerEvent) {
      if (event.pointerType === 'mouse' && event.buttons === 1)
        element.scrollLeft += isMirrored ? event.movementX : -event.movementX
    }
    element.addEventListener('pointermove', move)
    return () => element.removeEventListener('pointermove', move)
  },
}
