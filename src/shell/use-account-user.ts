import { useFocusEffect } from 'expo-router'
import { useCallback, useState } from 'react'
import { authApi, type User } from '@/account/auth-api'
import { network } from '@/platform/network'

/** The account as the service knows it, asked anew whenever the screen opens; null until it has answered. */
export function useAccountUser(): User | null {
  const [user, setUser] = useState<User | null>(null)
  useFocusEffect(
    useCallback(() => {
      let isOpen = true
      function load() {
        authApi.me().then(
          ({ data }) => {
            if (isOpen) setUser(data)
          },
          () => {}, // What the screen showed before stays.
        )
      }
      load()
      const unsubscribe = network.subscribe((online) => {
        if (online) load()
      })
      return () => {
        isOpen = false
        unsubscribe()
      }
    }, []),
  )
  return user
}
