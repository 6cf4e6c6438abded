import { lazy } from 'react'
import { opensWith } from '@/capture/handed-over'

const Screen = lazy(async () => {
  const { UploadStitchScreen } = await import('@/capture/stitching/upload-stitch-screen')
  return { default: UploadStitchScreen }
})

export default opensWith('/upload/stitch', Screen)
