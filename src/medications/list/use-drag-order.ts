import { useRef, useState } from 'react'
import { Animated } from 'react-native'
import {
  findCentres,
  medicationDragTargetIndex,
  reorderMedicationSnapshot,
  shiftCards,
} from '@/medications/list/medication-order'
import { nativeDriver } from '@/platform/animation'
import { H } from '@/ui/haptics'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'
import { configureSoftLayoutTransition } from '@/ui/soft-layout-transition'
import { L } from '@/ui/tokens'

const S = L.medicationReorder

/**
 * Lets a card be dragged to another place. Until the drop the list itself stays as it is, since a card that left its
 * place there would lose the finger; the cards only look moved.
 */
export function useDragOrder<Plan extends { id: string }>(
  plans: readonly Plan[],
  gap: number,
  onReorder: (plans: Plan[]) => void,
) {
  const reduceMotion = useReduceMotionEnabled()
  const [offset] = useState(() => new Animated.Value(0))
  const [lift] = useState(() => new Animated.Value(0))
  const [drag, setDrag] = useState<{ id: string; shifts: number[] } | null>(null)
  /** The same drag for the touches, which may come faster than the drawing. */
  const held = useRef<{
    id: string
    startY: number
    heights: number[]
    from: number
    to: number
  } | null>(null)
  const measured = useRef(new Map<string, number>())

  function start(id: string, pageY: number) {
    const heights = plans.map((plan) => measured.current.get(plan.id) ?? NaN)
    if (held.current || plans.length < 2 || heights.some(Number.isNaN)) return
    const from = plans.findIndex((plan) => plan.id === id)
    held.current = { id, startY: pageY, heights, from, to: from }
    offset.setValue(0)
    lift.setValue(reduceMotion ? 1 : 0)
    setDrag({ id, shifts: plans.map(() => 0) })
    if (!reduceMotion)
      Animated.spring(lift, {
        toValue: 1,
        speed: S.liftSpringSpeed,
        bounciness: S.liftSpringBounciness,
        useNativeDriver: nativeDriver,
      }).start()
    H.longPress()
  }

  function move(pageY: number) {
    if (!held.current) return
    const { id, startY, heights, from, to: before } = held.current
    const distance = pageY - startY
    offset.setValue(distance)
    const centres = findCentres(heights, gap)
    const to = medicationDragTargetIndex(centres, centres[from]! + distance)
    if (to === before) return
    held.current.to = to
    configureSoftLayoutTransition(reduceMotion, S.siblingShiftDurationMs)
    setDrag({ id, shifts: shiftCards(heights, gap, from, to) })
    H.selection()
  }

  function drop() {
    if (!held.current) return
    const { id, from, to } = held.current
    held.current = null
    setDrag(null)
    H.tap()
    if (to !== from) onReorder(reorderMedicationSnapshot(plans, id, to))
  }

  return {
    drag,
    offset,
    lift,
    start,
    move,
    drop,
    measure: (id: string, height: number) => void measured.current.set(id, height),
  }
}
