import { useEffect, useState } from 'react'
import { Image, type ImageProps } from 'react-native'
import { captureAccountSession } from '@/store/account-session'
import { type ImagePlace, reportLegacyImageReadResult } from '@/store/image-read-journal'
import { normalizeLegacyImageUri } from '@/store/image-uris'
import { subscribeImageRetries } from '@/store/legacy-recovery-status'
import { useViewUri } from '@/ui/use-view-uri'

/**
 * Where a stored image lies by now. `imageScope` changes when one that failed may load after all; until then `hasFailed`
 * says so, once its view has called `noteFailure`.
 */
export function useLegacyImageUri(storedUri: string | null | undefined) {
  const session = captureAccountSession()
  const [publications, setPublications] = useState(0)
  useEffect(
    () =>
      subscribeImageRetries((userId) => {
        if (userId === session.userId) setPublications((count) => count + 1)
      }),
    [session],
  )
  const uri = normalizeLegacyImageUri(storedUri, session.userId)
  const imageScope = `${session.generation}:${uri}:${publications}`
  const [failedScope, setFailedScope] = useState<string | null>(null)
  return {
    uri,
    imageScope,
    hasFailed: failedScope === imageScope,
    noteFailure: () => setFailedScope(imageScope),
  }
}

interface LegacyCompatibleImageProps
  extends Omit<ImageProps, 'source' | 'src' | 'id'>, Partial<ImagePlace> {
  /** As it is stored in the record. */
  uri: string | null | undefined
  headers?: Record<string, string>
}

/**
 * Shows an image of the record. Where it couldn't, it tries again once the recovery of older files has got on; with
 * the place that names the image, that also hears of it.
 */
export function LegacyCompatibleImage({
  uri: storedUri,
  table,
  id,
  field,
  headers,
  onLoad,
  onError,
  ...view
}: LegacyCompatibleImageProps) {
  const session = captureAccountSession()
  const { uri, imageScope } = useLegacyImageUri(storedUri)
  const viewUri = useViewUri(uri)
  const [failedScope, setFailedScope] = useState<string | null>(null)
  const [mounts, setMounts] = useState(0)
  if (failedScope !== null && failedScope !== imageScope) {
    setFailedScope(null)
    setMounts(mounts + 1)
  }
  if (!uri || !viewUri) return null

  const report = (hasLoaded: boolean) => {
    if (!table || !id) return
    reportLegacyImageReadResult({ ...session, table, id, field, uri }, hasLoaded).catch(() => {
      // The status of the recovery tells of it, and the image is shown or not all the same.
    })
  }

  return (
    <Image
      key={`${mounts}:${viewUri}`}
      {...view}
      source={{ uri: viewUri, headers }}
      onLoad={(event) => {
        report(true)
        onLoad?.(event)
      }}
      onError={(event) => {
        setFailedScope(imageScope)
        report(false)
        onError?.(event)
      }}
    />
  )
}
