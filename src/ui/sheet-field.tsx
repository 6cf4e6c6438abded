import type { Ref } from 'react'
import {
  StyleSheet,
  Text,
  TextInput,
  type TextInputInstance,
  type TextInputProps,
  View,
} from 'react-native'
import { fieldStyle } from '@/ui/field-style'
import { C, L, T } from '@/ui/tokens'

interface SheetFieldProps extends Omit<TextInputProps, 'aria-label'> {
  label: string
  isRequired?: boolean
  /** Its part of the row, where fields stand side by side. */
  share?: number
  ref?: Ref<TextInputInstance>
}

/** One text to be typed in a sheet, under its name. */
export function SheetField({ label, isRequired, share, style, ref, ...input }: SheetFieldProps) {
  return (
    <View style={[styles.field, share !== undefined && { flex: share }]}>
      <Text style={styles.label}>
        {label}
        {isRequired && <Text style={styles.required}> *</Text>}
      </Text>
      <TextInput
        enterKeyHint="next"
        // The next field takes the keyboard over.
        blurOnSubmit={!input.onSubmitEditing}
        autoCorrect={false}
        {...input}
        ref={ref}
        aria-label={label}
        placeholderTextColor={C.inkMute}
        style={[styles.input, style]}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  field: { gap: L.space.xs },
  label: { ...T.caption, color: C.inkSoft },
  required: { color: C.coral },
  input: { ...fieldStyle, paddingVertical: L.space.sm },
})
