const loads = new Set<() => void>()

/** For when what the screens show has changed without the person, by sync or by a new day. */
export function reloadOpenScreens() {
  for (const load of loads) load()
}

/** Gives the way to end it, when the screen goes out of sight. */
export function joinOpenScreens(load: () => void) {
  loads.add(load)
  return () => void loads.delete(load)
}
