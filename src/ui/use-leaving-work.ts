import { useFocusEffect } from 'expo-router'
import { useCallback, useRef, useState } from 'react'
import { alerts } from '@/platform/alerts'
import { useGoBack } from '@/ui/use-go-back'

/**
 * Work that ends with leaving the screen, unless it says to stay. A second press meanwhile or afterwards does
 * nothing. What to do after a failure stands below its title. It goes one screen back, or where it is told to.
 */
export function useLeavingWork(usualAdvice = '', leaveBy?: () => void) {
  const goBack = useGoBack()
  const leave = leaveBy ?? goBack
  const isTaken = useRef(false)
  const [phase, setPhase] = useState<'idle' | 'busy' | 'done'>('idle')

  // Another screen may have come on top meanwhile: then this one leaves when its turn comes again.
  useFocusEffect(
    useCallback(() => {
      if (phase === 'done') leave()
    }, [phase, leave]),
  )

  function stay() {
    isTaken.current = false
    setPhase('idle')
  }
  async function run(
    failure: string,
    work: () => Promise<'stay' | void>,
    advice: string = usualAdvice,
  ) {
    if (isTaken.current) return
    isTaken.current = true
    setPhase('busy')
    try {
      if ((await work()) === 'stay') stay()
      else setPhase('done')
    } catch {
      stay()
      void alerts.show(failure, advice)
    }
  }
  return { isBusy: phase !== 'idle', isDone: phase === 'done', run }
}
