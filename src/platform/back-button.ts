import { BackHandler, ToastAndroid } from 'react-native'
import type { BackButton } from '@/platform/back-button.types'

export const backButton: BackButton = {
  subscribe(listener) {
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
      listener()
      return true
    })
    return () => subscription.remove()
  },
  tell: (text) => ToastAndroid.show(text, ToastAndroid.SHORT),
  leaveApp: () => BackHandler.exitApp(),
}
