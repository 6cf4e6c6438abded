import { lazy } from 'react'

// Photos are moved under fingers there, and the gestures for that are large.
const DetailScreen = lazy(async () => ({
  default: (await import('@/capture/image-archives/detail-screen')).LocalImageArchiveDetailScreen,
}))

export default function LocalArchiveRoute() {
  return <DetailScreen />
}
