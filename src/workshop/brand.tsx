import { ScrollView } from 'react-native'
import { C } from '@/ui/tokens'
import { BrandSamples } from '@/workshop/samples/brand-samples'

export default function Brand() {
  return (
    <ScrollView style={{ backgroundColor: C.cream }}>
      <BrandSamples />
    </ScrollView>
  )
}
