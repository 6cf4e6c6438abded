import { StyleSheet, View } from 'react-native'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface ReportNoticeProps {
  title?: string
  body: string
  tone?: 'calm' | 'alert'
}

export function ReportNotice({ title, body, tone = 'calm' }: ReportNoticeProps) {
  return (
    <View style={[styles.notice, tone === 'alert' && styles.alert]}>
      {title && <Text style={[styles.title, tone === 'alert' && styles.alertText]}>{title}</Text>}
      <Text style={styles.body}>{body}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  notice: {
    gap: L.space.xxs,
    padding: L.space.lg,
    borderRadius: L.radius.softCard,
    backgroundColor: C.sageSoft,
  },
  alert: { backgroundColor: C.coralSoft },
  title: { ...T.bodyMed, color: C.sageDeep },
  alertText: { color: C.coralText },
  body: { ...T.caption, lineHeight: 19, color: C.inkSoft },
})
