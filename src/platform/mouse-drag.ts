import type { MouseDrag } from '@/platform/mouse-drag.types'

/** On a phone a mouse scrolls like a finger by itself. */
export const mouseDrag: MouseDrag = { subscribe: () => () => {} }
