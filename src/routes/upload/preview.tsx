import { lazy } from 'react'
import { opensWith } from '@/capture/handed-over'

const Screen = lazy(async () => {
  const { UploadPreviewScreen } = await import('@/capture/upload-preview-screen')
  return { default: UploadPreviewScreen }
})

export default opensWith('/upload/preview', Screen)
