import type { PressGuard } from '@/platform/press-guard.types'

/** Two presses of one finger fall no farther apart. */
const SAME_PLACE = 44

const nowhere = { x: -1000, y: -1000 }
let lastPress = nowhere
addEventListener(
  'pointerdown',
  ({ clientX, clientY }) => {
    lastPress = { x: clientX, y: clientY }
  },
  true,
)

/** Puts something on the page for a while. */
function show(element: HTMLElement, forMs: number) {
  document.body.append(element)
  setTimeout(() => element.remove(), forMs)
}

export const pressGuard: PressGuard = {
  handlers: {},
  /** What could be pressed lets the pointer through. So wheels and fingers still move what lies beneath. */
  ignoreAll(forMs) {
    const style = document.createElement('style')
    const pressable = ':is(a, input, textarea, [tabindex="0"], [aria-hidden="true"])'
    style.textContent = `html ${pressable}, html ${pressable} * { pointer-events: none !important }`
    show(style, forMs)
  },
  /** A clear pane takes the presses, and leaves the focus where it is. */
  ignoreRepeated(forMs) {
    const { x, y } = lastPress
    const edges = [y, innerWidth - x, innerHeight - y, x].map((edge) => `${edge - SAME_PLACE}px`)
    const pane = document.createElement('div')
    pane.style.cssText = `position: fixed; inset: ${edges.join(' ')}; z-index: 99999`
    pane.addEventListener('mousedown', (event) => event.preventDefault())
    show(pane, forMs)
  },
  allowRepeated() {
    lastPress = nowhere
  },
}
