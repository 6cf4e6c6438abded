import { Platform, StyleSheet } from 'react-native'

const ANDROID_9 = 28

// Before it, the system's font knows two weights only, and everything below 700 is the thin one.
if (Platform.OS === 'android' && Number(Platform.Version) < ANDROID_9) {
  StyleSheet.setStyleAttributePreprocessor('fontWeight', (weight) =>
    weight === '600' ? '700' : weight,
  )
}

/** On a phone the family alone chooses the weight: another one can make the system replace the font. */
export function withWeights<Styles>(styles: Styles): Styles {
  return styles
}
