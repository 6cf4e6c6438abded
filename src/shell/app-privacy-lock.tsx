import { type ReactNode, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { loadAppPrivacySettings } from '@/account/privacy-settings'
import { C } from '@/ui/tokens'

/**
 * Covers the screens until the phone's privacy settings have been read; they begin to load beneath it. A lock that
 * asks who holds the phone is switched off in the settings' normal form, so the cover never comes back.
 */
export function AppPrivacyLock({ children }: { children: ReactNode }) {
  const [isCovered, setCovered] = useState(true)
  useEffect(() => {
    void loadAppPrivacySettings().then(() => setCovered(false))
  }, [])

  return (
    <View style={styles.screen}>
      <View aria-hidden={isCovered} style={styles.screen}>
        {children}
      </View>
      {isCovered && <View aria-modal style={styles.cover} />}
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: C.cream },
  cover: {
    position: 'absolute',
    inset: 0,
    zIndex: 10_000,
    elevation: 10_000,
    backgroundColor: C.cream,
  },
})
