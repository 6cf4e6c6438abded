import type { PrivacyRedaction } from '@/capture/privacy-mask/privacy-redaction'

/** A picture on its way from the camera, the library or an archive to the service. */
export interface CapturedPicture {
  /** What is shown and used: the covered copy, or the picture itself while nothing is covered. */
  uri: string
  /** The picture as it was taken: covering always begins from it. */
  originalUri: string
  source: 'camera' | 'album' | 'stitched'
  /** What turned `originalUri` into `uri`. */
  masks: readonly PrivacyRedaction[]
  /** The archive that the picture is read for. */
  localArchiveId: string | null
  sourceKind: 'stitched_screenshot' | null
}

/** A picture that was just taken, chosen or joined, with nothing covered. */
export const newPicture = (uri: string, source: CapturedPicture['source']): CapturedPicture => ({
  uri,
  originalUri: uri,
  source,
  masks: [],
  localArchiveId: null,
  sourceKind: source === 'stitched' ? 'stitched_screenshot' : null,
})
