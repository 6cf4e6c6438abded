import { useLocalSearchParams } from 'expo-router'
import { StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { BackButton } from '@/account/back-button'
import { LegalDocView } from '@/account/legal-doc-view'
import { getLegalDoc } from '@/account/legal-documents'
import { C, L, T } from '@/ui/tokens'
import { useGoBack } from '@/ui/use-go-back'

export function LegalDocScreen() {
  const goBack = useGoBack()
  const insets = useSafeAreaInsets()
  const doc = getLegalDoc(useLocalSearchParams<{ doc: string }>().doc)
  return (
    <View style={[styles.screen, { paddingTop: insets.top }]}>
      <View style={styles.header}>
        <BackButton onPress={goBack} />
        <Text numberOfLines={1} style={styles.title}>
          {doc.title}
        </Text>
        <View style={styles.counterweight} />
      </View>
      <LegalDocView doc={doc} />
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: C.cream },
  header: { flexDirection: 'row', alignItems: 'center', paddingHorizontal: 12, paddingVertical: 4 },
  title: { ...T.cardTitle, flex: 1, textAlign: 'center', color: C.ink },
  // Keeps the title in the middle.
  counterweight: { width: L.touchMin },
})
