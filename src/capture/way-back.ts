import { useNavigation } from 'expo-router'
import { useEffect } from 'react'
import { giveUpPicture } from '@/capture/sending/lost-answer'

/** The header's and the phone's Back, and the browser's own. */
const WAYS_BACK = new Set(['GO_BACK', 'POP', 'RESET'])

/** Whether the person goes back by themselves. A reminder, a link or a notice takes them to another screen. */
export const isWayBack = ({ type }: { type: string }) => WAYS_BACK.has(type)

/** Whoever goes back from this picture gives it up. Whatever else takes the screen away, the picture is kept. */
export function useDiscardOnBack(photo: string) {
  const navigation = useNavigation()
  useEffect(() => {
    const unsubscribe = navigation.addListener('removed', ({ data }) => {
      if (isWayBack(data.action)) void giveUpPicture(photo)
    })
    // It is told only after the screen has gone.
    return () => queueMicrotask(unsubscribe)
  }, [navigation, photo])
}
