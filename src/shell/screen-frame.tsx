import { type Href, useIsFocused } from 'expo-router'
import { type ReactNode, useLayoutEffect } from 'react'
import { signedInRoutes } from '@/shell/signed-in-routes'
import { ScreenAbove, ScreenInSight } from '@/ui/screen-place'
import { ignoreSecondPress } from '@/ui/second-press'

interface FrameProps {
  route: { name: string }
  children: ReactNode
}

/** For the layout of a navigator's screens: tells each where it stands. */
export const frameScreen = (frame: FrameProps) => <ScreenFrame {...frame} />

function ScreenFrame({ route, children }: FrameProps) {
  const above: Partial<Record<string, Href>> = signedInRoutes
  const isInSight = useIsFocused()
  useLayoutEffect(ignoreSecondPress, [isInSight])
  return (
    <ScreenAbove value={above[route.name] ?? '/'}>
      <ScreenInSight value={isInSight}>{children}</ScreenInSight>
    </ScreenAbove>
  )
}
