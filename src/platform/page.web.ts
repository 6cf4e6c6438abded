import NotoSerifSC_600SemiBold from '@assets/fonts/NotoSerifSC_600SemiBold.ttf'
import { Fraunces_400Regular } from '@expo-google-fonts/fraunces/400Regular'
import { Fraunces_400Regular_Italic } from '@expo-google-fonts/fraunces/400Regular_Italic'
import { Fraunces_500Medium } from '@expo-google-fonts/fraunces/500Medium'
import { Fraunces_600SemiBold } from '@expo-google-fonts/fraunces/600SemiBold'
import { HankenGrotesk_400Regular } from '@expo-google-fonts/hanken-grotesk/400Regular'
import { HankenGrotesk_500Medium } from '@expo-google-fonts/hanken-grotesk/500Medium'
import { HankenGrotesk_600SemiBold } from '@expo-google-fonts/hanken-grotesk/600SemiBold'
import { HankenGrotesk_700Bold } from '@expo-google-fonts/hanken-grotesk/700Bold'
import type { Page } from '@/platform/page.types'

/** In a browser, the bundler gives a font as its address. */
const fontFiles = {
  Fraunces_400Regular,
  Fraunces_400Regular_Italic,
  Fraunces_500Medium,
  Fraunces_600SemiBold,
  HankenGrotesk_400Regular,
  HankenGrotesk_500Medium,
  HankenGrotesk_600SemiBold,
  HankenGrotesk_700Bold,
  NotoSerifSC_600SemiBold,
}

export const page: Page = {
  prepare(accentColor) {
    for (const [family, address] of Object.entries(fontFiles)) {
      // The browser fetches a font with the first text that is set in it. Each family has a single
      // weight: the range keeps the browser from thickening it for a text that asks for more.
      document.fonts.add(new FontFace(family, `url("${address}")`, { weight: '1 1000' }))
    }
    const style = document.createElement('style')
    // A frame follows the corners of what it surrounds. ":where" lets any style of its own win.
    style.textContent = `:where(:focus-visible) {
      outline: 2px solid ${accentColor};
      outline-offset: 2px;
      border-radius: 4px;
    }
    /* The toolkit gives every text its face but those within drawings, such as the numbers of a chart. */
    body { font-family: -apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, Helvetica, Arial, sans-serif; }
    /* No single character is left for a last line. */
    body { text-wrap-style: pretty; }
    /* A field of several lines grows with its text, as on a phone. */
    textarea { field-sizing: content; }
    /* The tab bar's items end at the window's edge, with square corners written into them. */
    a[role='tab']:focus-visible {
      outline-offset: -2px;
      border-radius: 12px !important;
    }`
    document.head.append(style)
  },
  setLanguage(code) {
    document.documentElement.lang = code
  },
  // A screen whose scripts couldn't be fetched stays missing until the page is loaded anew.
  beginAgain: () => location.assign('/'),
  loadAnew: () => location.reload(),
}
