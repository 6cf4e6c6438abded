import { Slot, useGlobalSearchParams } from 'expo-router'
import { useEffect, useState } from 'react'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { page } from '@/platform/page'
import { prepareLanguage, setLanguageForTests } from '@/ui/locale'
import { C } from '@/ui/tokens'

page.prepare(C.sage)

/** "?language=en" shows a page in English, which no device asks for. */
export default function WorkshopLayout() {
  const { language } = useGlobalSearchParams<{ language?: string }>()
  const [isReady, setIsReady] = useState(false)

  useEffect(() => {
    void prepareLanguage().then(() => {
      if (language) setLanguageForTests(language)
      setIsReady(true)
    })
  }, [language])

  return <SafeAreaProvider>{isReady && <Slot />}</SafeAreaProvider>
}
