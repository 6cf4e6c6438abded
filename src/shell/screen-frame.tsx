import { type Href, useIsFocused } from 'expo-router'
import type { ReactNode } from 'react'
import { signedInRoutes } from '@/shell/signed-in-routes'
import { ScreenAbove, ScreenInSight } from '@/ui/screen-place'

interface FrameProps {
  route: { name: string }
  children: ReactNode
}

/** For the layout of a navigator's screens: tells each where it stands. */
export const frameScreen = (frame: FrameProps) => <ScreenFrame {...frame} />

function ScreenFrame({ route, children }: FrameProps) {
  const above: Partial<Record<string, Href>> = signedInRoutes
  return (
    <ScreenAbove value={above[route.name] ?? '/'}>
      <ScreenInSight value={useIsFocused()}>{children}</ScreenInSight>
    </ScreenAbove>
  )
}
