import { lazy } from 'react'
import { opensWith } from '@/capture/handed-over'

const Screen = lazy(async () => {
  const { PrivacyMaskScreen } = await import('@/capture/privacy-mask/privacy-mask-screen')
  return { default: PrivacyMaskScreen }
})

export default opensWith('/upload/privacy-mask', Screen)
