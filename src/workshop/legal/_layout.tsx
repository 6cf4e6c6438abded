import { Stack } from 'expo-router'
import { useEffect, useState } from 'react'
import { setLanguageForTests } from '@/ui/locale'
import { loadTraditional } from '@/ui/to-traditional'

export default function Languages() {
  const [ready, setReady] = useState(false)
  useEffect(() => {
    void loadTraditional().then(() => {
      setLanguageForTests(new URLSearchParams(location.search).get('lang') ?? 'zh-Hans')
      setReady(true)
    })
  }, [])
  return ready && <Stack screenOptions={{ headerShown: false }} />
}
