import { useSyncExternalStore } from 'react'
import { reduceMotion } from '@/platform/reduce-motion'
import { createObservableState } from '@/ui/observable-state'

const enabled = createObservableState(false)
let asked = false

function subscribe(listener: () => void) {
  if (!asked) {
    asked = true
    reduceMotion.subscribe(enabled.setState)
    // A phone that can't answer leaves the motion on.
    reduceMotion.read().then(enabled.setState, () => {})
  }
  return enabled.subscribe(listener)
}

/** Whether the person has asked the system for less motion. False until the phone has answered. */
export const useReduceMotionEnabled = () => useSyncExternalStore(subscribe, enabled.getState)
