import { StyleSheet, TextInput, View } from 'react-native'
import { CODE_LENGTH } from '@/account/email-code-flow'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface EmailCodeInputProps {
  value: string
  onChange: (code: string) => void
  autoFocus?: boolean
}

const digitsOf = (text: string) => text.replace(/\D/g, '').slice(0, CODE_LENGTH)

/** Six cells that show the digits; an invisible field over them takes what is typed or pasted. */
export function EmailCodeInput({ value, onChange, autoFocus = true }: EmailCodeInputProps) {
  const code = digitsOf(value)
  return (
    <View style={styles.row}>
      {Array.from({ length: CODE_LENGTH }, (_, index) => (
        <View key={index} aria-hidden style={[styles.cell, index === code.length && styles.next]}>
          <Text style={styles.digit}>{code[index]}</Text>
        </View>
      ))}
      <TextInput
        aria-label="输入六位验证码"
        value={code}
        onChangeText={(text) => onChange(digitsOf(text))}
        inputMode="numeric"
        autoComplete="one-time-code"
        autoFocus={autoFocus}
        caretHidden
        style={styles.field}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  // Together as wide as the button below, also where they can't grow any higher.
  row: { flexDirection: 'row', gap: 8, marginTop: 26 },
  cell: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    aspectRatio: 0.82,
    maxHeight: 58,
    borderWidth: 1.5,
    borderColor: C.lineStrong,
    borderRadius: L.radius.input,
    backgroundColor: C.paper,
  },
  next: { borderColor: C.sage },
  digit: { ...T.numMd, fontSize: 24, color: C.ink },
  field: {
    position: 'absolute',
    inset: 0,
    opacity: 0.01,
    outlineStyle: 'solid',
    outlineWidth: 0,
    // So small that a tap anywhere sets the caret behind the digits.
    fontSize: 1,
  },
})
