import { Fragment, useState, type ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { BottomSheet } from '@/ui/bottom-sheet'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface PickerSheetProps {
  visible: boolean
  /** What the caller has now: the choice begins there at each opening, and anew when it changes. */
  value: string | number | undefined
  scrollable?: boolean
  onCancel: () => void
  children: ReactNode
}

/** Holds a choice that counts only once it is confirmed. */
export function PickerSheet({ visible, value, scrollable, onCancel, children }: PickerSheetProps) {
  const [shown, setShown] = useState({ visible, value, opening: 0 })
  if (visible !== shown.visible || (visible && value !== shown.value))
    setShown({ visible, value, opening: shown.opening + Number(visible) })

  return (
    <BottomSheet
      visible={visible}
      scrollable={scrollable}
      sheetStyle={styles.sheet}
      onClose={onCancel}
    >
      <Fragment key={shown.opening}>{children}</Fragment>
    </BottomSheet>
  )
}

interface PickerHeaderProps {
  title: string
  hint?: string
  cancelName: string
  confirmName: string
  onCancel: () => void
  onConfirm: () => void
}

export function PickerHeader({
  title,
  hint,
  cancelName,
  confirmName,
  onCancel,
  onConfirm,
}: PickerHeaderProps) {
  return (
    <View style={styles.header}>
      <Pressable role="button" aria-label={cancelName} onPress={onCancel} style={actionStyle}>
        <Text style={styles.cancel}>取消</Text>
      </Pressable>
      <View style={styles.middle}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        {hint && <Text style={styles.hint}>{hint}</Text>}
      </View>
      <Pressable
        role="button"
        aria-label={confirmName}
        onPress={onConfirm}
        style={(state) => [actionStyle(state), styles.atEnd]}
      >
        <Text style={styles.confirm}>完成</Text>
      </Pressable>
    </View>
  )
}

const actionStyle = ({ pressed }: { pressed: boolean }) => [
  styles.action,
  pressed && styles.pressed,
]

const styles = StyleSheet.create({
  sheet: { paddingHorizontal: L.space.xl, backgroundColor: C.paper },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: L.touchMin + L.space.sm,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: C.line,
  },
  action: { justifyContent: 'center', minWidth: 64, minHeight: L.touchMin },
  atEnd: { alignItems: 'flex-end' },
  pressed: { opacity: 0.6 },
  cancel: { ...T.bodyMed, color: C.inkSoft },
  confirm: { ...T.bodyMed, color: C.sage },
  middle: { flex: 1, alignItems: 'center', paddingVertical: L.space.xxs },
  title: { ...T.cardTitle, textAlign: 'center', color: C.ink },
  hint: { ...T.caption, color: C.inkMute },
})
