import { Redirect } from 'expo-router'
import { type ComponentType, useEffect } from 'react'
import type { CapturedPicture } from '@/capture/captured-picture'
import type { PictureSize } from '@/platform/pictures.types'
import { random } from '@/platform/random'
import { captureAccountSession } from '@/store/account-session'
import { useRouteParams } from '@/ui/use-route-params'

/** What each screen of this room is opened with. */
export interface HandedOver {
  '/upload/preview': CapturedPicture
  '/upload/privacy-mask': CapturedPicture
  '/upload/archive': CapturedPicture
  /** The screenshots to join, in the order of their choosing. */
  '/upload/stitch': readonly (PictureSize & { uri: string })[]
  '/report/uploading': CapturedPicture & {
    /** Whoever declines the consent comes back to the preview, and not to the screen before. */
    returnToPrivacyPreview: boolean
    /** Of a PDF, which is sent as it is. */
    pdfName?: string
  }
}

interface Entry {
  userId: string | null
  pathname: string
  value: unknown
}

/**
 * Kept in memory: masks are too long for an address, and no address may name a file that is then sent. An entry
 * goes with its screen, or the browser's way forward would send the same picture again.
 */
const entries = new Map<string, Entry>()

/**
 * Where the router finds a screen with what it is given: `router.navigate(handTo('/upload/preview', picture))`. By
 * push, a double press would open it twice.
 */
export function handTo<Path extends keyof HandedOver>(pathname: Path, value: HandedOver[Path]) {
  const key = random.uuid()
  entries.set(key, { userId: captureAccountSession().userId, pathname, value })
  return { pathname, params: { key } }
}

/** The route of a screen that needs what it is given; without it, the route leads to the Upload tab. */
export function opensWith<Path extends keyof HandedOver>(
  pathname: Path,
  Screen: ComponentType<{ given: HandedOver[Path] }>,
) {
  return function HandedOverRoute() {
    const { key = '' } = useRouteParams<{ key?: string }>()
    useEffect(() => () => void entries.delete(key), [key])
    const entry = entries.get(key)
    if (entry?.pathname !== pathname || entry.userId !== captureAccountSession().userId)
      return <Redirect href="/upload" />
    return <Screen key={key} given={entry.value as HandedOver[Path]} />
  }
}
