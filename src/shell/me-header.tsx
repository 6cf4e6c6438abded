import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { daysUntilVisit } from '@/medications/reminders/visit-reminder-settings'
import type { MeTabOverview } from '@/shell/me-overview'
import { useLargeType } from '@/ui/large-type'
import { LeafSprig } from '@/ui/leaf-sprig'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

/** How long the record goes back, and how soon a doctor will ask for it. Says nothing of either until it was read. */
export function MeHeader({ recordedDays, visitSettings }: MeTabOverview) {
  const daysLeft = daysUntilVisit(visitSettings.nextVisitDate)
  const isKnown = recordedDays !== null
  return (
    <View style={styles.card}>
      <View style={styles.sprig}>
        <LeafSprig opacity={0.22} />
      </View>
      <Figure label={t('me.recorded')}>
        {isKnown && <Days count={recordedDays} color={C.ink} />}
      </Figure>
      <View style={styles.line} />
      <Figure label={t('me.nextVisit')}>
        {isKnown && daysLeft === null && <Text style={styles.notSet}>{t('common.notSet')}</Text>}
        {isKnown && daysLeft !== null && <Days count={daysLeft} color={C.sage} />}
      </Figure>
    </View>
  )
}

function Figure({ label, children }: { label: string; children: ReactNode }) {
  return (
    <View style={[styles.figure, useLargeType() && styles.wholeLine]}>
      <Text style={styles.label}>{label}</Text>
      <View style={styles.value}>{children}</View>
    </View>
  )
}

function Days({ count, color }: { count: number; color: string }) {
  return (
    <Text style={styles.unit}>
      <Text maxFontSizeMultiplier={1.2} style={[T.numHero, { color }]}>
        {count}
      </Text>
      {`\u00a0${t('common.days')}`}
    </Text>
  )
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: L.space.md,
    overflow: 'hidden',
    marginTop: L.space.lg,
    marginHorizontal: L.space.xl,
    padding: L.space.xl,
    borderRadius: 24,
    backgroundColor: C.sageSoft,
  },
  sprig: { position: 'absolute', top: -14, right: -14, pointerEvents: 'none' },
  figure: { flex: 1, gap: L.space.xs },
  wholeLine: { flexBasis: '100%' },
  label: { ...T.caption, color: C.inkSoft },
  // As tall as the number, so that both columns keep their height.
  value: { flexGrow: 1, justifyContent: 'center', minHeight: 40 },
  unit: { ...T.bodySm, color: C.inkSoft },
  notSet: { fontSize: 17, fontWeight: '600', color: C.sage },
  line: { width: 1, backgroundColor: C.sageMid },
})
