/** Those that take the browser's way back for themselves; the newest one is told. */
const listeners: (() => void)[] = []
/** How far the person has just gone back; what the app does by itself doesn't count. */
let stepsBack = 0
let isReturning = false

function noteStep({ navigationType, userInitiated, destination }: NavigateEvent) {
  const isWish = navigationType === 'traverse' && userInitiated
  stepsBack = isWish ? (navigation.currentEntry?.index ?? 0) - destination.index : 0
}

/**
 * A browser can't be kept from going back, so it is led forward again before the router hears of it. Only there may
 * the listener act: what it opens would take the place of the wrong page otherwise.
 */
function handleStep(event: PopStateEvent) {
  if (isReturning) {
    event.stopImmediatePropagation()
    isReturning = false
    listeners.at(-1)?.()
  } else if (stepsBack > 0 && listeners.length > 0) {
    event.stopImmediatePropagation()
    isReturning = true
    history.go(stepsBack)
  }
}

// Listeners hear of a step in the order of their coming, and the router's comes with its first screen. Not every
// browser tells who wants to go back: there the page is left.
if ('navigation' in globalThis) {
  navigation.addEventListener('navigate', noteStep)
  addEventListener('popstate', handleStep)
}

/** Takes each step back within the app until the returned function is called. */
export function takeBrowserBack(listener: () => void) {
  listeners.push(listener)
  return () => void listeners.splice(listeners.indexOf(listener), 1)
}
