import { StyleSheet, View } from 'react-native'
import { QuietButton } from '@/review/quiet-button'
import { CentredHeader } from '@/ui/centred-header'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface LoadFailedViewProps {
  embedded: boolean
  onRetry: () => void
  onBack: () => void
}

export function LoadFailedView({ embedded, onRetry, onBack }: LoadFailedViewProps) {
  const title = t('reportDetail.loadFailedTitle')
  return (
    <View style={styles.page}>
      {!embedded && <CentredHeader title={title} onBack={onBack} />}
      <View style={styles.content}>
        {embedded && (
          <Text role="heading" style={styles.title}>
            {title}
          </Text>
        )}
        <Text style={styles.body}>{t('reportDetail.loadFailedBody')}</Text>
        <View style={styles.buttons}>
          {embedded && <QuietButton label={t('reportDetail.back')} onPress={onBack} />}
          <QuietButton label={t('common.retry')} onPress={onRetry} />
        </View>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: C.cream },
  content: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: L.space.xxl },
  title: { ...T.cardTitle, marginBottom: L.space.sm, color: C.ink },
  body: { ...T.body, maxWidth: 320, lineHeight: 22, textAlign: 'center', color: C.inkSoft },
  buttons: { flexDirection: 'row', gap: L.space.md, marginTop: L.space.xl },
})
