import { useLayoutEffect } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { ButterflyMark } from '@/ui/butterfly-mark'
import { t } from '@/ui/locale'
import { ignoreSecondPress } from '@/ui/second-press'
import { SoftGlow } from '@/ui/soft-glow'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface BrandLoadingProps {
  label?: string
  /** Shows a button to try again. */
  onRetry?: () => void
  retryLabel?: string
  markSize?: number
}

/** Fills the screen while the app can't show anything else yet. */
export function BrandLoading({
  label,
  onRetry,
  retryLabel = t('common.retry'),
  markSize = 132,
}: BrandLoadingProps) {
  useLayoutEffect(() => ignoreSecondPress, [])
  return (
    <View style={styles.screen}>
      <SoftGlow />
      <View style={styles.content}>
        <ButterflyMark size={markSize} anim="flutter" />
        {label ? <Text style={styles.label}>{label}</Text> : null}
        {onRetry && (
          <View style={styles.actions}>
            <Pressable role="button" onPress={onRetry} style={retryStyle}>
              <Text style={styles.retryLabel}>{retryLabel}</Text>
            </Pressable>
          </View>
        )}
      </View>
    </View>
  )
}

const retryStyle = ({ pressed }: { pressed: boolean }) => [styles.retry, pressed && styles.pressed]

const styles = StyleSheet.create({
  screen: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    backgroundColor: '#E8F0EB',
  },
  content: { alignItems: 'center', gap: 22, paddingHorizontal: 24 },
  label: { fontSize: 15, letterSpacing: 0, textAlign: 'center', color: C.inkSoft },
  actions: { flexDirection: 'row', justifyContent: 'center', gap: 10, marginTop: 4 },
  retry: {
    minHeight: L.touchMin,
    justifyContent: 'center',
    paddingHorizontal: 28,
    borderRadius: 14,
    backgroundColor: C.sage,
  },
  pressed: { opacity: 0.84 },
  retryLabel: { ...T.bodyMed, color: C.paper },
})
