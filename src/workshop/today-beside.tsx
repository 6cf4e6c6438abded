import { useState } from 'react'
import { StyleSheet } from 'react-native'
import type { CheckIn } from '@/check-in/check-in'
import { SymptomChoices } from '@/check-in/controls/symptom-choices'
import { TodayEditorPanel } from '@/check-in/today/editor-panel'
import { TodayRecordOverview } from '@/check-in/today/record-overview'
import { ScrollView } from '@/ui/scroll-view'
import { C } from '@/ui/tokens'

const saved: CheckIn = {
  id: 'today',
  date: '2026-03-10',
  medications: [],
  symptoms: {},
  note: '下午在公园走了半小时，膝盖有点酸。',
  createdAt: '2026-03-10T01:00:00.000Z',
  updatedAt: '2026-03-10T01:00:00.000Z',
}

/** What stands beside the day's doses where a window has the room: no screen of the app is laid out so yet. */
export default function TodayBeside() {
  const [isEditing, setEditing] = useState(false)
  const close = () => setEditing(false)
  return (
    <ScrollView style={styles.page} contentContainerStyle={styles.content}>
      <TodayRecordOverview saved={null} onEdit={() => setEditing(true)} />
      <TodayRecordOverview saved={saved} onEdit={() => setEditing(true)} />
      <TodayEditorPanel visible={isEditing} busy={false} onClose={close} onSave={close}>
        <SymptomChoices field="fatigue" value="good" onChange={() => {}} />
      </TodayEditorPanel>
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: C.cream },
  content: { alignSelf: 'center', gap: 20, maxWidth: 420, padding: 20 },
})
