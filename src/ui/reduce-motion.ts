import { useSyncExternalStore } from 'react'
import { reduceMotion } from '@/platform/reduce-motion'

const listeners = new Set<() => void>()
let enabled = false
let asked = false

function publish(next: boolean) {
  enabled = next
  for (const listener of listeners) listener()
}

function subscribe(listener: () => void) {
  if (!asked) {
    asked = true
    reduceMotion.subscribe(publish)
    // A phone that can't answer leaves the motion on.
    reduceMotion.read().then(publish, () => {})
  }
  listeners.add(listener)
  return () => listeners.delete(listener)
}

const isEnabled = () => enabled

/** Whether the person has asked the system for less motion. False until the phone has answered. */
export const useReduceMotionEnabled = () => useSyncExternalStore(subscribe, isEnabled)
