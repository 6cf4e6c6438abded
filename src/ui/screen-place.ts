import type { Href } from 'expo-router'
import { createContext } from 'react'

/** Whether the person sees the screen that this stands on. What stands on none is always in sight. */
export const ScreenInSight = createContext(true)

/** The screen that the way back leads to where the app was opened right on this one. */
export const ScreenAbove = createContext<Href>('/')
