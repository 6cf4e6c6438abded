import { setLanguageForTests } from '@/ui/locale'
import { ScrollView } from 'react-native'

import { C } from '@/ui/tokens'
import { DialogSamples } from '@/workshop/samples/dialog-samples'

setLanguageForTests('en')
export default function Dialogs() {
  return (
    <ScrollView style={{ backgroundColor: C.cream }}>
      <DialogSamples />
    </ScrollView>
  )
}
