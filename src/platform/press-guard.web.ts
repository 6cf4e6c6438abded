import type { PressGuard } from '@/platform/press-guard.types'

/** Two presses of one finger fall no farther apart. */
const SAME_PLACE = 44

const nowhere = { x: -1000, y: -1000 }
let lastPress = nowhere
/** What is to be done once the present press has ended; null while there is none. */
let afterPress: (() => void)[] | null = null

function endPress() {
  const due = afterPress ?? []
  afterPress = null
  for (const act of due) act()
}
addEventListener(
  'pointerdown',
  ({ clientX, clientY }) => {
    lastPress = { x: clientX, y: clientY }
    afterPress ??= []
  },
  true,
)
addEventListener('click', endPress, true)
addEventListener('pointercancel', endPress, true)
// A finger's click follows a moment later, and after a long press none comes.
addEventListener(
  'pointerup',
  () => {
    const press = afterPress
    setTimeout(() => press === afterPress && endPress(), 100)
  },
  true,
)

/** Puts something on the page for a while. A press that has begun still counts for what it began on. */
function show(element: HTMLElement, forMs: number) {
  if (afterPress) return void afterPress.push(() => show(element, forMs))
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
