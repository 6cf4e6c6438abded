import { useNavigation } from 'expo-router'
import { useCallback, useEffect, useRef } from 'react'

/**
 * To be called on leaving the screen; tells once when the person is back on it. Whatever else opened in between,
 * such as the screen of a reminder, hears nothing.
 */
export function useReturn() {
  const navigation = useNavigation()
  const stop = useRef<() => void>(undefined)
  useEffect(() => () => stop.current?.(), [])
  return useCallback(
    (onReturn: () => void) => {
      stop.current?.()
      stop.current = navigation.addListener('focus', () => {
        stop.current?.()
        onReturn()
      })
    },
    [navigation],
  )
}
