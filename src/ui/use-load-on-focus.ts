import { useFocusEffect } from 'expo-router'
import { useCallback, useRef, useState } from 'react'
import { noteFailure } from '@/platform/note-failure'
import { joinOpenScreens } from '@/ui/open-screens'

interface Held<Data> {
  load: () => Promise<Data>
  data: Data | null
  isLoading: boolean
  hasFailed: boolean
}

/** Calls `load`, to be kept between drawings, at each return to the screen and whenever it has to load anew. */
export function useOnFocusAndReload(load: () => void) {
  useFocusEffect(
    useCallback(() => {
      load()
      return joinOpenScreens(load)
    }, [load]),
  )
}

/**
 * Loads anew at each return to the screen, while the last data stay in place. Keep `load` between drawings
 * (`useCallback`): another one clears what the one before had loaded.
 */
export function useLoadOnFocus<Data>(load: () => Promise<Data>) {
  const nothing = { load, data: null, isLoading: true, hasFailed: false }
  const [held, setHeld] = useState<Held<Data>>(nothing)
  const newest = useRef(0)

  const reload = useCallback(async () => {
    const own = ++newest.current
    // A load begun earlier may take longer, and would bring back what has changed since.
    const change = (outcome: Partial<Held<Data>>) => {
      if (own !== newest.current) return
      setHeld((last) => ({
        ...(last.load === load ? last : { load, data: null }),
        isLoading: false,
        hasFailed: false,
        ...outcome,
      }))
    }
    change({ isLoading: true })
    await load().then(
      (data) => change({ data }),
      (error) => {
        noteFailure(error)
        change({ hasFailed: true })
      },
    )
  }, [load])

  useOnFocusAndReload(reload)
  const { data, isLoading, hasFailed } = held.load === load ? held : nothing
  return { data, isLoading, hasFailed, reload }
}
