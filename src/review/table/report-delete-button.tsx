import { Pressable, StyleSheet } from 'react-native'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface ReportDeleteButtonProps {
  disabled?: boolean
  onPress: () => void
}

export function ReportDeleteButton({ disabled = false, onPress }: ReportDeleteButtonProps) {
  return (
    <Pressable
      role="button"
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.button, (pressed || disabled) && styles.dimmed]}
    >
      <Text style={styles.label}>{t('reportDetail.deleteReportAndImage')}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: L.touchMin,
    borderWidth: 1,
    borderColor: C.coral,
    borderRadius: L.radius.pill,
    backgroundColor: C.coralSoft,
  },
  dimmed: { opacity: 0.6 },
  label: { ...T.bodyMed, color: C.coral },
})
