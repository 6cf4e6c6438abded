import type { FlashListRef } from '@shopify/flash-list'
import { type RefObject, useCallback, useRef } from 'react'

/** Holds a row where the person touched it while another one above it closes. */
export function useHeldPlace<Item extends { key: string }>(
  listRef: RefObject<FlashListRef<Item> | null>,
) {
  const held = useRef<{ index: number; y: number } | null>(null)

  /** False where nothing in sight will close above the touched row: what is out of sight the list sees to. */
  const holdPlace = useCallback(
    (closingKey: string, touchedKey: string) => {
      const list = listRef.current
      const items = list?.props.data ?? []
      const closing = items.findIndex(({ key }) => key === closingKey)
      const touched = items.findIndex(({ key }) => key === touchedKey)
      const layout = list?.getLayout(touched)
      if (!list || !layout || closing < list.getFirstVisibleIndex() || closing >= touched)
        return false
      held.current = { index: touched, y: layout.y }
      return true
    },
    [listRef],
  )

  /** To be called whenever the list has laid out its rows. */
  const keepPlace = useCallback(() => {
    const list = listRef.current
    const layout = held.current && list?.getLayout(held.current.index)
    if (!list || !held.current || !layout || layout.y === held.current.y) return
    const offset = list.getAbsoluteLastScrollOffset() + layout.y - held.current.y
    held.current = null
    list.scrollToOffset({ offset, animated: false })
  }, [listRef])

  return { holdPlace, keepPlace }
}
