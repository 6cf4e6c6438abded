import { useFocusEffect } from 'expo-router'
import { useCallback, useState } from 'react'
import {
  getReminderAvailability,
  type ReminderAvailability,
} from '@/medications/reminders/reminder-availability'
import { appState } from '@/platform/app-state'

/** Read anew whenever the screen opens and the app comes back: the person may have been in the system's settings. */
export function useReminderAvailability(): ReminderAvailability | null {
  const [availability, setAvailability] = useState<ReminderAvailability | null>(null)
  useFocusEffect(
    useCallback(() => {
      let isOpen = true
      function read() {
        getReminderAvailability().then(
          (read) => {
            if (isOpen) setAvailability(read)
          },
          () => {}, // What the screen showed before stays.
        )
      }
      read()
      const unsubscribe = appState.subscribe((inForeground) => {
        if (inForeground) read()
      })
      return () => {
        isOpen = false
        unsubscribe()
      }
    }, []),
  )
  return availability
}
