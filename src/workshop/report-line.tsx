/*
 * Tries out the edit drawer and the trend drawer on one report line kept in memory. `opened` names
 * the visible sheet, and `next` the sheet that is to follow once the current one has gone. Moving
 * between the drawers takes two steps: a callback sets `next` and closes, then the drawer's
 * `onDismiss` runs `follow`, which opens what was noted. Saves replace `item`, from which the
 * trend name is worked out again on the next render.
 */
import { useLocalSearchParams } from 'expo-router'
import { useState } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import type { ReportItem } from '@/results/report-item'
import { TrendAssignmentControl } from '@/review/destinations/trend-assignment-control'
import { TrendAssignmentDrawer } from '@/review/destinations/trend-assignment-drawer'
import { applyTrendChoice } from '@/review/destinations/trend-choice'
import { applyLocalReviewForm } from '@/review/draft/edit-form'
import { EditDrawer } from '@/review/editors/edit-drawer'
import { AlertHost } from '@/ui/alert-host'
import { ScrollView } from '@/ui/scroll-view'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import { snapshotOf } from '@/user-metrics/snapshot.fixture'
import { resolveReportTrendOptions } from '@/user-metrics/trend-destinations'

/**
 * `changed` below compares with this object by identity, so it has to stay one module constant.
 * Built inside the component, it would be new on each render and an untouched line would count as
 * changed.
 */
const line: ReportItem = {
  id: 'iron',
  reportId: 'report',
  rawName: '血清铁',
  rawAbbreviation: 'Fe',
  resultRaw: '12.5',
  resultNumeric: 12.5,
  unitRaw: 'μmol/L',
  referenceRangeRaw: '10.6-36.7',
  specimenHint: '血清',
  verificationStatus: 'unverified',
}
const inMicromoles = { standardUnitRaw: 'μmol/L' }
const trends = snapshotOf([
  { id: 'iron', name: '血清铁', results: 7, printedName: 'Fe', metric: inMicromoles },
  { id: 'crp', name: 'C反应蛋白', results: 12, metric: { linkedIndicatorKey: 'crp' } },
  { id: 'weight', name: '铁剂', metric: { originKind: 'manual', standardUnitRaw: 'mg' } },
])
const loadTrends = async () => trends

/** The two sheets in which a line of a report is corrected; "?open=edit", "new" or "trend" opens one. */
export default function ReportLine() {
  const { open } = useLocalSearchParams<{ open?: string }>()
  const [item, setItem] = useState(line)
  // The query gives just the first value; after that the buttons and drawers decide.
  const [opened, setOpened] = useState(open ?? '')
  const [next, setNext] = useState('')
  const close = () => setOpened('')
  // Clearing `next` ends the handover. Left at 'trend', it would keep the edit drawer suspended
  // and open the trend drawer again at the next dismissal.
  const follow = () => {
    setOpened(next)
    setNext('')
  }
  const { displayName, willCreate } = resolveReportTrendOptions(item, trends)
  return (
    <ScrollView style={styles.page} contentContainerStyle={styles.content}>
      {['edit', 'new', 'trend'].map((name) => (
        <Pressable key={name} role="button" onPress={() => setOpened(name)} style={styles.opener}>
          <Text style={T.body}>{name}</Text>
        </Pressable>
      ))}
      <Text style={T.numMd}>
        {item.rawName} {item.resultRaw} {item.unitRaw}
      </Text>
      <TrendAssignmentControl name={displayName} willCreate={willCreate} changed={item !== line} />
      <TrendAssignmentControl name={displayName} organized onRetry={() => {}} />
      <EditDrawer
        visible={opened === 'edit' || opened === 'new'}
        suspended={opened === 'trend' || next !== ''}
        item={opened === 'new' ? null : item}
        trendName={opened === 'new' ? undefined : displayName}
        onClose={close}
        onDismiss={follow}
        onSave={(form) => {
          setItem(applyLocalReviewForm(item, form))
          close()
        }}
        onDelete={opened === 'new' ? undefined : close}
        onAdjustTrend={() => {
          // Both updates land in one render, so the edit drawer turns invisible and suspended
          // together: `opened` is '' and `next` is 'trend' until `onDismiss` calls `follow`.
          setNext('trend')
          close()
        }}
      />
      <TrendAssignmentDrawer
        visible={opened === 'trend'}
        item={item}
        allowAutomatic
        onClose={() => {
          // Closing leads back to the edit drawer, also when the trend drawer was opened by its
          // own button.
          setNext('edit')
          close()
        }}
        onDismiss={follow}
        onSave={async (choice) => setItem(applyTrendChoice(item, choice))}
        loadRepositorySnapshot={loadTrends}
      />
      <AlertHost />
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: C.cream },
  content: { gap: L.space.lg, padding: L.space.xl },
  opener: { padding: L.space.md, borderRadius: L.radius.input, backgroundColor: C.sageSoft },
})
