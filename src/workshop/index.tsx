import { StyleSheet } from 'react-native'
import { ScrollView } from '@/ui/scroll-view'
import { C } from '@/ui/tokens'
import { BrandSamples } from '@/workshop/samples/brand-samples'
import { DialogSamples } from '@/workshop/samples/dialog-samples'
import { PillSamples } from '@/workshop/samples/pill-samples'

/** Every shared widget in each of its states. */
export default function Widgets() {
  return (
    <ScrollView style={styles.page} contentContainerStyle={styles.content}>
      <BrandSamples />
      <DialogSamples />
      <PillSamples />
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: C.cream },
  content: { gap: 32 },
})
