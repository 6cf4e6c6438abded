import { Pressable, StyleSheet, View } from 'react-native'
import { fitFontSize } from '@/ui/fitting-text'
import { useLargeType } from '@/ui/large-type'
import { useMeasuredWidth } from '@/ui/measured-width'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface EditorHeaderProps {
  title: string
  cancelLabel: string
  saveLabel: string
  onCancel: () => void
  onSave: () => void
  cancelDisabled?: boolean
  saveDisabled?: boolean
}

/** Stands over an editor that fills the screen. */
export function EditorHeader({
  title,
  cancelLabel,
  saveLabel,
  onCancel,
  onSave,
  cancelDisabled = false,
  saveDisabled = false,
}: EditorHeaderProps) {
  const { width, onLayout } = useMeasuredWidth()
  // A phone shrinks what has no room, a browser would cut it off. Some browsers know only signs of whole widths.
  const fontSize = Math.floor(fitFontSize(title, width, T.cardTitle.fontSize))
  const isLarge = useLargeType()
  const heading = (
    <Text
      role="heading"
      numberOfLines={1}
      adjustsFontSizeToFit
      onLayout={onLayout}
      style={[styles.title, isLarge && styles.below, { fontSize }]}
    >
      {title}
    </Text>
  )
  return (
    <View style={[styles.header, isLarge && styles.wrapped]}>
      <Pressable
        role="button"
        disabled={cancelDisabled}
        onPress={onCancel}
        style={({ pressed }) => [
          styles.action,
          pressed && styles.cancelPressed,
          cancelDisabled && styles.disabled,
        ]}
      >
        <Text style={styles.cancelLabel}>{cancelLabel}</Text>
      </Pressable>
      {!isLarge && heading}
      <Pressable
        role="button"
        disabled={saveDisabled}
        onPress={onSave}
        style={({ pressed }) => [
          styles.action,
          styles.save,
          pressed && styles.savePressed,
          saveDisabled && styles.disabled,
        ]}
      >
        <Text style={styles.saveLabel}>{saveLabel}</Text>
      </Pressable>
      {isLarge && heading}
    </View>
  )
}

const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: L.space.sm,
    minHeight: L.touchMin + 2 * L.space.sm,
    paddingVertical: L.space.sm,
  },
  wrapped: { flexWrap: 'wrap', justifyContent: 'space-between' },
  action: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 82,
    minHeight: L.touchMin,
    borderWidth: 1,
    borderColor: C.lineStrong,
    borderRadius: L.radius.pill,
    backgroundColor: C.paper,
  },
  cancelPressed: { backgroundColor: C.paperWarm },
  cancelLabel: { ...T.body, fontWeight: '600', color: C.inkSoft },
  save: { borderColor: C.sage, backgroundColor: C.sage },
  savePressed: { borderColor: C.sageDeep, backgroundColor: C.sageDeep },
  saveLabel: { ...T.body, fontWeight: '700', color: C.paper },
  disabled: { opacity: 0.45 },
  title: { ...T.cardTitle, flex: 1, minWidth: 0, textAlign: 'center', color: C.ink },
  below: { flexBasis: '100%' },
})
