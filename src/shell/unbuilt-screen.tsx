import { usePathname } from 'expo-router'
import { StyleSheet, Text, View } from 'react-native'
import { t } from '@/ui/locale'
import { C, T } from '@/ui/tokens'

/** Stands on every path whose own screen doesn't exist yet. */
export function UnbuiltScreen() {
  return (
    <View style={styles.page}>
      <Text style={styles.title}>{t('shell.unbuilt')}</Text>
      <Text style={styles.path}>{usePathname()}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    backgroundColor: C.cream,
  },
  title: { ...T.cardTitle, color: C.inkSoft },
  path: { ...T.monoSm, color: C.inkMute },
})
