import { use, useEffect, useLayoutEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { BrandSpinner } from '@/ui/brand-spinner'
import { t } from '@/ui/locale'
import { PrimaryButton } from '@/ui/primary-button'
import { ScreenInSight } from '@/ui/screen-place'
import { ignoreSecondPress } from '@/ui/second-press'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

const SHOWN_TRY_MS = 800

/** Stands in the place of records that can't be read just now. */
export function LoadFailure({ onRetry }: { onRetry: () => void }) {
  const [isTrying, setTrying] = useState(false)
  // A read may fail again at once, and the press would seem to have done nothing.
  useEffect(() => {
    if (!isTrying) return
    const timer = setTimeout(() => setTrying(false), SHOWN_TRY_MS)
    return () => clearTimeout(timer)
  }, [isTrying])

  return (
    <View aria-live="polite" style={styles.failure}>
      <Text style={styles.title}>{t('common.dataUnavailable')}</Text>
      <Text style={styles.reason}>{t('common.dataUnavailableReason')}</Text>
      <PrimaryButton
        label={t('common.retry')}
        loading={isTrying}
        disabled={isTrying}
        onPress={() => {
          setTrying(true)
          onRetry()
        }}
      />
    </View>
  )
}

/** Stands in the place of records until they were read for the first time. */
export function LoadingPlace({ hasFailed, onRetry }: { hasFailed: boolean; onRetry: () => void }) {
  const isInSight = use(ScreenInSight)
  useLayoutEffect(() => (isInSight ? ignoreSecondPress : undefined), [isInSight])
  if (hasFailed) return <LoadFailure onRetry={onRetry} />
  return <BrandSpinner size="large" style={styles.spinner} />
}

const styles = StyleSheet.create({
  spinner: { alignSelf: 'center', marginVertical: 48 },
  failure: {
    alignSelf: 'center',
    gap: L.space.md,
    width: '100%',
    maxWidth: 360,
    padding: L.space.xl,
  },
  title: { ...T.cardTitle, textAlign: 'center', color: C.ink },
  reason: {
    ...T.body,
    marginBottom: L.space.sm,
    lineHeight: 22,
    textAlign: 'center',
    color: C.inkSoft,
  },
})
