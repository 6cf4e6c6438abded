import type { ReactNode } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import { EmailIcon } from '@/account/email-icon'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L } from '@/ui/tokens'

interface AuthProviderButtonProps {
  disabled?: boolean
  icon: ReactNode
  label: string
  onPress: () => void
}

/** One of the ways to sign in. */
export function AuthProviderButton({
  disabled = false,
  icon,
  label,
  onPress,
}: AuthProviderButtonProps) {
  return (
    <Pressable
      role="button"
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        disabled && styles.disabled,
        pressed && styles.pressed,
      ]}
    >
      {icon}
      <Text style={styles.label}>{label}</Text>
    </Pressable>
  )
}

export function EmailLoginButton(props: { disabled?: boolean; onPress: () => void }) {
  return <AuthProviderButton icon={<EmailIcon />} label={t('auth.emailLogin')} {...props} />
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
    minHeight: 54,
    paddingHorizontal: 20,
    paddingVertical: 12,
    borderWidth: 1,
    borderColor: C.lineStrong,
    borderRadius: L.radius.pill,
    backgroundColor: C.paper,
  },
  disabled: { opacity: 0.38 },
  pressed: { backgroundColor: C.paperWarm },
  label: { flexShrink: 1, fontSize: 16, fontWeight: '600', color: C.ink },
})
