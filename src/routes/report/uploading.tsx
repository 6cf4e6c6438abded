import { lazy } from 'react'
import { opensWith } from '@/capture/handed-over'

const Screen = lazy(async () => {
  const { UploadingScreen } = await import('@/capture/sending/uploading-screen')
  return { default: UploadingScreen }
})

export default opensWith('/report/uploading', Screen)
