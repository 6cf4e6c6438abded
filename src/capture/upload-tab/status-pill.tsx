import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { clock } from '@/platform/clock'
import { formatReportStatus } from '@/results/report-labels'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L } from '@/ui/tokens'

const SETTLES_AFTER_MS = 2000

interface StatusPillProps {
  status: string | null | undefined
  createdAt?: string | null
}

/** Tells how far a paper has got. A report is first said to be saved, and only then to be sorted in. */
export function StatusPill({ status, createdAt }: StatusPillProps) {
  const settlesAtMs = Date.parse(createdAt ?? '') + SETTLES_AFTER_MS
  const [isSettled, setSettled] = useState(() => !(settlesAtMs > clock.now()))

  useEffect(() => {
    if (status !== 'pending_sync' || isSettled) return
    const timer = setTimeout(() => setSettled(true), settlesAtMs - clock.now())
    return () => clearTimeout(timer)
  }, [status, isSettled, settlesAtMs])

  const { label, bg, text } = mapStatus(status, isSettled)
  return (
    <View style={[styles.pill, { backgroundColor: bg }]}>
      <Text style={[styles.label, { color: text }]}>{label}</Text>
    </View>
  )
}

export function mapStatus(status: string | null | undefined, isSettled = true) {
  switch (status) {
    case 'local_archive':
      return { label: '未识别', bg: C.skySoft, text: C.skyText }
    case 'pending_sync': {
      const label = t(isSettled ? 'report.organizing' : 'report.savedLocally')
      return { label, bg: C.skySoft, text: C.skyText }
    }
    case 'verified':
    case 'partially_verified':
    case 'client_archived':
      return { label: t('uploadScreen.saved'), bg: C.sageSoft, text: C.sageDeep }
    case 'failed':
      return { label: t('uploadScreen.failed'), bg: C.coralSoft, text: C.coralText }
    case 'processing':
      return { label: t('uploadScreen.recognizing'), bg: C.skySoft, text: C.skyText }
    default:
      return { label: formatReportStatus(status), bg: C.amberSoft, text: C.amberText }
  }
}

const styles = StyleSheet.create({
  pill: {
    flexShrink: 0,
    paddingHorizontal: 9,
    paddingVertical: 3,
    borderRadius: L.radius.pill,
  },
  label: { fontSize: 11, fontWeight: '500', lineHeight: 15 },
})
