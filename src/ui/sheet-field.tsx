import type { Ref } from 'react'
import {
  StyleSheet,
  TextInput,
  type TextInputInstance,
  type TextInputProps,
  View,
} from 'react-native'
import { fieldStyle } from '@/ui/field-style'
import { useLargeType } from '@/ui/large-type'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface SheetFieldProps extends Omit<TextInputProps, 'aria-label'> {
  label: string
  isRequired?: boolean
  /** Stands at the end of the field. */
  unit?: string
  /** Its part of the row, where fields stand side by side. The row has to wrap: in large type each takes all of it. */
  share?: number
  ref?: Ref<TextInputInstance>
}

/** One text to be typed, under its name. */
export function SheetField({
  label,
  isRequired,
  unit,
  share,
  style,
  ref,
  ...input
}: SheetFieldProps) {
  const isLarge = useLargeType()
  const place = isLarge ? styles.wholeRow : { flex: share }
  return (
    <View style={[styles.field, share !== undefined && place]}>
      <Text style={styles.label}>
        {label}
        {isRequired && <Text style={styles.required}> *</Text>}
      </Text>
      <View>
        <TextInput
          // In several lines that key begins the next one.
          enterKeyHint={input.multiline ? 'enter' : 'next'}
          // The next field takes the keyboard over.
          blurOnSubmit={!input.multiline && !input.onSubmitEditing}
          autoCorrect={false}
          {...input}
          ref={ref}
          aria-label={unit ? `${label}（${unit}）` : label}
          placeholderTextColor={C.inkMute}
          style={[styles.input, input.multiline && styles.lines, style]}
        />
        {unit && (
          <View aria-hidden style={styles.end}>
            <Text style={styles.unit}>{unit}</Text>
          </View>
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  field: { gap: L.space.xs },
  wholeRow: { flexBasis: '100%' },
  label: { ...T.caption, color: C.inkSoft },
  required: { color: C.coral },
  input: { ...fieldStyle, paddingVertical: L.space.sm },
  end: {
    position: 'absolute',
    top: 0,
    right: L.space.md,
    bottom: 0,
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  unit: { ...T.bodySm, color: C.inkSoft },
  lines: { minHeight: 100, lineHeight: 22, textAlignVertical: 'top' },
})
