import { createContext, useCallback, useContext, useSyncExternalStore } from 'react'
import { Keyboard } from 'react-native'
import type { TodayForm } from '@/check-in/today/today-form'
import type { TodayRecord, TodayState } from '@/check-in/today/today-record'
import { triggerTodayChoiceHaptic } from '@/ui/screen-haptics'

export const TodayContext = createContext<TodayRecord | null>(null)

export function useTodayRecord(): TodayRecord {
  const today = useContext(TodayContext)
  if (!today) throw new Error('Only for what stands inside the Today tab')
  return today
}

/** What the selector finds. Only a change of that draws the component again, so it must not make new objects. */
export function useToday<Value>(select: (state: TodayState) => Value): Value {
  const today = useTodayRecord()
  return useSyncExternalStore(today.subscribe, () => select(today.getState()))
}

/** One entry of the form, with a function that changes it. */
export function useEntry<Key extends keyof TodayForm>(key: Key) {
  const today = useTodayRecord()
  const value = useToday(({ form }) => form[key])
  const change = useCallback((next: TodayForm[Key]) => today.edit(key, next), [today, key])
  return [value, change] as const
}

/** The same for what is chosen, not typed: it is felt, and the keyboard goes. */
export function useChoice<Key extends keyof TodayForm>(key: Key) {
  const [value, change] = useEntry(key)
  const choose = useCallback(
    (next: TodayForm[Key]) => {
      triggerTodayChoiceHaptic()
      Keyboard.dismiss()
      change(next)
    },
    [change],
  )
  return [value, choose] as const
}
