import { useState } from 'react'

/** How often a sheet has opened. As the key of its form, it gives each opening a new one. */
export function useOpeningCount(visible: boolean) {
  const [last, setLast] = useState({ visible: false, count: 0 })
  if (last.visible !== visible) setLast({ visible, count: last.count + Number(visible) })
  return last.count
}
