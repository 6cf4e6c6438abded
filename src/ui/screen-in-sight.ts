import { createContext } from 'react'

/** Whether the person sees the screen that this stands on. What stands on none is always in sight. */
export const ScreenInSight = createContext(true)
