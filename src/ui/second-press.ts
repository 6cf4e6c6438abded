import { pressGuard } from '@/platform/press-guard'

/** Nobody has read and reached for anything sooner: a press was meant for what stood there before. */
const TOO_SOON_MS = 500

/**
 * To be called when something else has come where the person pressed last, without a motion: a finger that presses
 * twice would press that too. As a layout effect it comes just in time. Screens, sheets, `PrimaryButton` and what
 * stands there while something loads do it by themselves.
 */
export const ignoreSecondPress = () => pressGuard.ignoreRepeated(TOO_SOON_MS)

/** To be called when something comes by itself, over or above what a finger may be on its way to. */
export const ignoreAllPresses = () => pressGuard.ignoreAll(TOO_SOON_MS)

/** For what the next screen shows at the same place, as its way back: who presses there twice means it. */
export const allowSecondPress = () => pressGuard.allowRepeated()

/** For a button that takes away or moves what it stands on: something else comes in its place. */
export const pressOnce = (act: () => void) => () => {
  ignoreSecondPress()
  act()
}
