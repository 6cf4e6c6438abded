import { useEffect } from 'react'
import { pictureIntake } from '@/platform/picked-picture'

const LOOK_AGAIN_MS = 1000
/** What leaves a sheet or the camera may go on in the form beneath, which tells of it a moment later. */
const HANDING_OVER_MS = 500

/**
 * What the person is in the middle of, wherever that is: a form, a sheet, a photo on its way. What the app would
 * call them away for by itself can wait until that is done.
 */
const works = new Set<() => boolean>([pictureIntake.isUnderWay])

const isWorkInHand = () => [...works].some((isUnderWay) => isUnderWay())

/** Counts until the returned function is called. */
export function holdWork(isUnderWay: () => boolean = () => true) {
  // A function of its own each time: the same one may be held twice.
  const work = () => isUnderWay()
  works.add(work)
  return () => void setTimeout(() => works.delete(work), HANDING_OVER_MS)
}

export function useWorkInHand(isUnderWay: boolean) {
  useEffect(() => (isUnderWay ? holdWork() : undefined), [isUnderWay])
}

/** Goes at once, or as soon as the person is done. Gives the way to call it off. */
export function onceNothingIsInHand(go: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  function look() {
    if (isWorkInHand()) timer = setTimeout(look, LOOK_AGAIN_MS)
    else go()
  }
  look()
  return () => clearTimeout(timer)
}
