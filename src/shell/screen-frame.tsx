import { useIsFocused } from 'expo-router'
import type { ReactNode } from 'react'
import { ScreenInSight } from '@/ui/screen-in-sight'

/** For the layout of a navigator's screens: tells each whether the person sees it. */
export const frameScreen = ({ children }: { children: ReactNode }) => (
  <ScreenFrame>{children}</ScreenFrame>
)

function ScreenFrame({ children }: { children: ReactNode }) {
  return <ScreenInSight value={useIsFocused()}>{children}</ScreenInSight>
}
