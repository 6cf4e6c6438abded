/** The phone that the screens are placed on. Lengths are in points. */
export const phone = { width: 360, height: 740, fontScale: 1 }

export const PIXELS_OF_POINT = 3

/** What the phone's own bars take of the screen. */
export const insets = { top: 24, right: 0, bottom: 24, left: 0 }
