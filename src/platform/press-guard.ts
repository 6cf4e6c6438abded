import type { PressGuard } from '@/platform/press-guard.types'

/** Two presses of one finger fall no farther apart. */
const SAME_PLACE = 44

const nowhere = { pageX: -Infinity, pageY: -Infinity }
let lastPress = nowhere
/** How many wishes to ignore presses still hold. */
const wishes = { all: 0, repeated: 0 }

function ignore(kind: keyof typeof wishes, forMs: number) {
  wishes[kind]++
  // A timer, not a time: while the app is busy presses wait for it, and so does the end of this.
  setTimeout(() => wishes[kind]--, forMs)
}

/** The view around the app takes the press itself, and does nothing with it. Scrolling goes on beneath. */
export const pressGuard: PressGuard = {
  handlers: {
    onStartShouldSetResponderCapture({ nativeEvent: { pageX, pageY } }) {
      const distance = Math.hypot(pageX - lastPress.pageX, pageY - lastPress.pageY)
      if (wishes.all > 0 || (wishes.repeated > 0 && distance < SAME_PLACE)) return true
      lastPress = { pageX, pageY }
      return false
    },
  },
  ignoreAll: (forMs) => ignore('all', forMs),
  ignoreRepeated: (forMs) => ignore('repeated', forMs),
  allowRepeated() {
    lastPress = nowhere
  },
}
