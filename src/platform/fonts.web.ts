import NotoSerifSC_600SemiBold from '@assets/fonts/NotoSerifSC_600SemiBold.subset.ttf'
import { Fraunces_400Regular } from '@expo-google-fonts/fraunces/400Regular'
import { Fraunces_400Regular_Italic } from '@expo-google-fonts/fraunces/400Regular_Italic'
import { Fraunces_500Medium } from '@expo-google-fonts/fraunces/500Medium'
import { Fraunces_600SemiBold } from '@expo-google-fonts/fraunces/600SemiBold'
import { HankenGrotesk_400Regular } from '@expo-google-fonts/hanken-grotesk/400Regular'
import { HankenGrotesk_500Medium } from '@expo-google-fonts/hanken-grotesk/500Medium'
import { HankenGrotesk_600SemiBold } from '@expo-google-fonts/hanken-grotesk/600SemiBold'
import { HankenGrotesk_700Bold } from '@expo-google-fonts/hanken-grotesk/700Bold'
import { loadAsync } from 'expo-font'
import type { Fonts } from '@/platform/fonts.types'

const longestWaitMs = 3000

const latin = {
  Fraunces_400Regular,
  Fraunces_400Regular_Italic,
  Fraunces_500Medium,
  Fraunces_600SemiBold,
  HankenGrotesk_400Regular,
  HankenGrotesk_500Medium,
  HankenGrotesk_600SemiBold,
  HankenGrotesk_700Bold,
}

async function load() {
  const giveUp = new Promise<void>((resolve) => setTimeout(resolve, longestWaitMs))
  // A missing font is a matter of looks: the browser draws the text in another one.
  const ready = loadAsync(latin).catch(() => {})
  // By far the largest, and for a few titles only: it appears when it has come.
  void ready.then(() => loadAsync({ NotoSerifSC_600SemiBold })).catch(() => {})
  await Promise.race([ready, giveUp])
}

export const fonts: Fonts = { load }
