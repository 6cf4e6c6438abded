import { useState } from 'react'
import { StyleSheet, TextInput, View } from 'react-native'
import { doseNoteKey, type NotedDose, takenKey } from '@/check-in/today/today-form'
import { useEntry } from '@/check-in/today/use-today'
import { BottomSheet } from '@/ui/bottom-sheet'
import { DialogButton } from '@/ui/center-dialog'
import { fieldStyle } from '@/ui/field-style'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import { useEditsInSheet } from '@/ui/unsaved-edits'
import { useKeyboardAtOpening } from '@/ui/use-keyboard-at-opening'

interface DoseNoteSheetProps {
  /** The injection that the person has pressed. */
  dose: NotedDose | null
  onClose: () => void
}

/** Ticks off an injection together with where it went. */
export function DoseNoteSheet({ dose, onClose }: DoseNoteSheetProps) {
  return (
    <BottomSheet visible={dose !== null} onClose={onClose} scrollable>
      {dose && <DoseNote {...dose} onClose={onClose} />}
    </BottomSheet>
  )
}

function DoseNote({ medication, dose, number, onClose }: NotedDose & { onClose: () => void }) {
  const [taken, setTaken] = useEntry(takenKey(medication.id, dose.name))
  const [note = '', setNote] = useEntry(doseNoteKey(medication.id, dose.name))
  const [text, setText] = useState(note)
  const field = useKeyboardAtOpening()
  useEditsInSheet(text !== note)

  function record(isTaken: boolean) {
    setNote(isTaken ? text.trim() : '')
    setTaken(isTaken)
    onClose()
  }
  return (
    <View style={styles.content}>
      <Text role="heading" style={styles.title}>
        本次注射记录
      </Text>
      <Text style={styles.subtitle}>{`${medication.name} · 第 ${number} 次`}</Text>
      <TextInput
        ref={field}
        multiline
        aria-label="本次注射记录"
        value={text}
        onChangeText={setText}
        placeholder="可写注射部位或感受，如：左腹、右大腿外侧"
        placeholderTextColor={C.inkMute}
        style={styles.input}
      />
      <View style={styles.actions}>
        {taken ? (
          <DialogButton
            label="取消记录"
            color={C.coral}
            onPress={() => record(false)}
            style={styles.action}
          />
        ) : (
          <DialogButton label="取消" onPress={onClose} style={styles.action} />
        )}
        <DialogButton
          label="保存记录"
          color={C.sage}
          onPress={() => record(true)}
          style={styles.action}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  content: { paddingHorizontal: 22 },
  title: { ...T.cardTitle, color: C.ink },
  subtitle: { ...T.bodySm, marginTop: 4, color: C.inkSoft },
  input: {
    ...fieldStyle,
    minHeight: 96,
    marginVertical: L.space.lg,
    paddingVertical: L.space.md,
    textAlignVertical: 'top',
  },
  actions: { flexDirection: 'row', gap: 10 },
  action: { flex: 1 },
})
