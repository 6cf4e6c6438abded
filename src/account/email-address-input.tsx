import { StyleSheet, TextInput } from 'react-native'
import type { EmailCodeFlow } from '@/account/email-code-flow'
import { t } from '@/ui/locale'
import { C } from '@/ui/tokens'

/** Where the address is typed that a code shall go to. */
export function EmailAddressInput({ flow }: { flow: EmailCodeFlow }) {
  return (
    <TextInput
      aria-label={t('emailBind.emailAddress')}
      placeholder={t('auth.emailPlaceholder')}
      placeholderTextColor={C.inkMute}
      value={flow.address}
      onChangeText={flow.enterAddress}
      onSubmitEditing={() => void flow.requestCode()}
      // The keyboard stays for the code that is typed next.
      blurOnSubmit={false}
      inputMode="email"
      enterKeyHint="send"
      autoCapitalize="none"
      autoComplete="email"
      autoCorrect={false}
      autoFocus
      style={styles.input}
    />
  )
}

const styles = StyleSheet.create({
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: 48,
    paddingVertical: 10,
    fontSize: 17,
    color: C.ink,
    // The line or card around it shows where one types.
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
})
