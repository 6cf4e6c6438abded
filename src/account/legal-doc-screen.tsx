import { StyleSheet, View } from 'react-native'
import { LegalDocView } from '@/account/legal-doc-view'
import { getLegalDoc } from '@/account/legal-documents'
import { CentredHeader } from '@/ui/centred-header'
import { C } from '@/ui/tokens'
import { useRouteParams } from '@/ui/use-route-params'

export function LegalDocScreen() {
  const doc = getLegalDoc(useRouteParams<{ doc: string }>().doc)
  return (
    <View style={styles.screen}>
      <CentredHeader title={doc.title} />
      <LegalDocView doc={doc} />
    </View>
  )
}

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: C.cream } })
