/*
 * Gathers dialogs, sheets, pickers, alerts, switches and delete buttons, so that each can be
 * opened by hand or by query. `surfaces` maps a name to a function that draws one surface from a
 * `visible` flag and a `close` callback. `DialogSamples` keeps the name of the open one and passes
 * both to each entry. Alerts go another way: they are requested through `alerts.show`, with an
 * `AlertHost` mounted in their group. Nothing entered is stored by the callbacks given here; they
 * close the surface, wait or do nothing.
 */
import { useLocalSearchParams } from 'expo-router'
import { useState, type ReactNode } from 'react'
import { Pressable, StyleSheet, TextInput, View } from 'react-native'
import { MedicationDatePicker } from '@/medications/pickers/medication-date-picker'
import { MedicationDosePicker } from '@/medications/pickers/medication-dose-picker'
import { MedicationTimePicker } from '@/medications/pickers/medication-time-picker'
import { CreateUserMetricSheet } from '@/metrics/new-metric/create-user-metric-sheet'
import { alerts } from '@/platform/alerts'
import { ManualMetricEntrySheet } from '@/trends/manual-entry/manual-metric-entry-sheet'
import { pointWith, seriesWith } from '@/trends/trend-series.fixture'
import { AlertHost } from '@/ui/alert-host'
import { AppSwitch } from '@/ui/app-switch'
import { BottomSheet } from '@/ui/bottom-sheet'
import { ConfirmDialog } from '@/ui/confirm-dialog'
import { ContactSheet } from '@/ui/contact-sheet'
import { DeleteAccountDialog } from '@/ui/delete-account-dialog'
import { DeleteIconButton, DeleteIconMark } from '@/ui/delete-icon'
import { DeleteReportDialog } from '@/ui/delete-report-dialog'
import { ReminderStatusNotice } from '@/ui/reminder-status-notice'
import { Text } from '@/ui/text'
import { C, T } from '@/ui/tokens'

/**
 * "Row 1" to "Row 40", enough to outgrow a phone screen and give the long sheet something to
 * scroll.
 */
const rows = Array.from({ length: 40 }, (_, index) => `Row ${index + 1}`)
/**
 * A wait of two seconds that plays the part of slow work, long enough to see what a surface does
 * while a promise is pending.
 */
const pause = () => new Promise<void>((resolve) => setTimeout(resolve, 2000))

/**
 * The two points differ in unit: one is in mg/dL, the other in g/L like the series itself. The
 * entry sheet thus meets a history of mixed units.
 */
const complement = seriesWith({
  displayName: '补体C3',
  standardUnitRaw: 'g/L',
  referenceLow: 0.7,
  referenceHigh: 1.4,
  points: [
    pointWith({ unitRaw: 'mg/dL', observedAt: '2025-11-02' }),
    pointWith({ unitRaw: 'g/L' }),
  ],
})
/**
 * A series without numbers to plot: its results are titers such as '1:320', and its kind is
 * categorical. It takes the entry sheet down another path than `complement` does.
 */
const antibodies = seriesWith({
  displayName: '抗核抗体',
  valueKind: 'categorical',
  statusScale: 'titer',
  points: ['1:320', '1:160', '1:80'].map((resultRaw) => pointWith({ resultRaw })),
})
/**
 * The point to be corrected. It carries the id of a manual entry and a manual source, and its 0.52
 * lies below the lower limit of 0.7, so it is a result out of range.
 */
const typedIn = pointWith({
  manualEntryId: 'entry',
  resultRaw: '0.52',
  normalizedUnit: 'g/L',
  referenceLow: 0.7,
  referenceHigh: 1.4,
  sourceKind: 'manual_self',
})

/**
 * Returns a drawing function in the shape that `surfaces` holds, so three entries can share one
 * sheet. The sheet wants a group of series; here the group is the series' own fields plus a list
 * with that series alone, which is also the preferred one. `editingPoint` is null for a new entry
 * and a point for a correction.
 */
function drawEntrySheet(series: typeof complement, editingPoint: typeof typedIn | null) {
  return (visible: boolean, close: () => void) => (
    <ManualMetricEntrySheet
      visible={visible}
      data={{ ...series, canonicalName: 'group:sample', projectKey: 'c3', series: [series] }}
      preferredSeries={series}
      editingPoint={editingPoint}
      recentHospitals={['市第一人民医院', '仁济医院']}
      onClose={close}
      onSaved={pause}
    />
  )
}

/** Each opens by its button, or with the page by "?open=" and its name. */
const surfaces: Record<string, (visible: boolean, close: () => void) => ReactNode> = {
  // Passes `destructive={false}` outright, as the next entry gets the destructive look by leaving
  // the prop out.
  confirm: (visible, close) => (
    <ConfirmDialog
      visible={visible}
      title="Not destructive"
      message="A sage button and no haptic."
      confirmLabel="确认"
      destructive={false}
      onConfirm={close}
      onClose={close}
    />
  ),
  destructive: (visible, close) => (
    <ConfirmDialog
      visible={visible}
      title="Destructive, with an icon"
      message="Confirming takes two seconds. Until then no button does anything."
      confirmLabel="删除"
      icon={<DeleteIconMark size={26} />}
      onConfirm={async () => {
        // `close` has to wait for the pause. Called first, it would hide the dialog at once and
        // the pending state could not be seen.
        await pause()
        close()
      }}
      onClose={close}
    />
  ),
  'delete-report': (visible, close) => (
    <DeleteReportDialog
      visible={visible}
      reportName="血常规"
      itemCount={12}
      onConfirm={close}
      onClose={close}
    />
  ),
  'delete-account': (visible, close) => (
    <DeleteAccountDialog visible={visible} onConfirm={close} onClose={close} />
  ),
  contact: (visible, close) => <ContactSheet visible={visible} userId="a3f1c2" onClose={close} />,
  // The field is there so that a keyboard can come up while the sheet is open.
  sheet: (visible, close) => (
    <BottomSheet visible={visible} sheetStyle={styles.sheet} onClose={close}>
      <Text style={styles.text}>A sheet as high as its content</Text>
      <TextInput placeholder="A field" style={styles.field} />
    </BottomSheet>
  ),
  'long-sheet': (visible, close) => (
    <BottomSheet visible={visible} scrollable sheetStyle={styles.sheet} onClose={close}>
      {rows.map((row) => (
        <Text key={row} style={styles.row}>
          {row}
        </Text>
      ))}
    </BottomSheet>
  ),
  'time-picker': (visible, close) => (
    <MedicationTimePicker
      visible={visible}
      value="20:30"
      title="第 2 次用药"
      onCancel={close}
      onConfirm={close}
    />
  ),
  'date-picker': (visible, close) => (
    <MedicationDatePicker
      visible={visible}
      value="2026-03-05"
      title="开始日期"
      onCancel={close}
      onConfirm={close}
    />
  ),
  'dose-picker': (visible, close) => (
    <MedicationDosePicker
      visible={visible}
      value={1.5}
      shape="round"
      unit="片"
      title="第 1 次用量"
      onCancel={close}
      onConfirm={close}
    />
  ),
  'new-metric': (visible, close) => (
    <CreateUserMetricSheet visible={visible} onClose={close} onCreated={pause} />
  ),
  'new-number': drawEntrySheet(complement, null),
  'new-titer': drawEntrySheet(antibodies, null),
  'corrected-number': drawEntrySheet(complement, typedIn),
  'firm-sheet': (visible, close) => (
    <BottomSheet visible={visible} dismissable={false} sheetStyle={styles.sheet} onClose={close}>
      <Text style={styles.text}>Only its own button closes this one</Text>
      <Opener label="Close" onPress={close} />
    </BottomSheet>
  ),
}

/**
 * Handed to `alerts.show` one list at a time: 'alert-1' passes no buttons of its own, 'alert-2'
 * passes two and 'alert-3' three. `as const` keeps the styles as the literals 'cancel' and
 * 'destructive' instead of plain strings.
 */
const buttonRows = [
  [],
  [{ text: '取消', style: 'cancel' }, { text: '打开设置' }],
  [{ text: '保存' }, { text: '不保存', style: 'destructive' }, { text: '取消', style: 'cancel' }],
] as const

/**
 * All surfaces are mounted from the start and differ just in `visible`. They are not mounted on
 * demand, so a surface can play its closing as well as its opening. As `opened` holds one name, at
 * most one is visible, and a name that is not in `surfaces` opens none.
 */
export function DialogSamples() {
  const { open } = useLocalSearchParams<{ open?: string }>()
  // Read once, for the first render. Closing sets it to '' and leaves the query in the address as
  // it is.
  const [opened, setOpened] = useState(open ?? '')
  const close = () => setOpened('')
  return (
    <View style={styles.samples}>
      <Sample title="Dialogs and sheets">
        {Object.entries(surfaces).map(([name, draw]) => (
          <View key={name}>
            <Opener label={name} onPress={() => setOpened(name)} />
            {draw(opened === name, close)}
          </View>
        ))}
      </Sample>
      <Sample title="Alerts with one to three buttons">
        {buttonRows.map((buttons, index) => (
          <Opener
            key={index}
            label={`alert-${index + 1}`}
            onPress={() =>
              void alerts.show(
                '需要相机权限',
                '权限已关闭，请在系统设置中允许访问后再试。',
                buttons,
              )
            }
          />
        ))}
        <AlertHost />
      </Sample>
      <Sample title="Switch: off, on, disabled off, disabled on">
        <SwitchSample label="Off at first" />
        <SwitchSample label="On at first" startsOn />
        <AppSwitch disabled accessibilityLabel="Disabled, off" />
        <AppSwitch disabled value accessibilityLabel="Disabled, on" />
      </Sample>
      <Sample title="Delete buttons of 44 and 30, marks of 20 and 26">
        <DeleteIconButton onPress={() => {}} />
        <DeleteIconButton size={30} iconSize={16} onPress={() => {}} />
        <DeleteIconMark />
        <DeleteIconMark size={26} color={C.inkMute} />
      </Sample>
      <Sample title="Reminders: notifications off, and the full-size hint">
        <View style={styles.column}>
          <ReminderStatusNotice availability={{ available: false }} configured compact />
          <ReminderStatusNotice availability={{ available: true }} configured />
        </View>
      </Sample>
    </View>
  )
}

function Sample({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={styles.sample}>
      <Text style={styles.title}>{title}</Text>
      <View style={styles.states}>{children}</View>
    </View>
  )
}

/**
 * Also used inside 'firm-sheet', where `dismissable` is false and this button is the way to
 * `close`.
 */
function Opener({ label, onPress }: { label: string; onPress: () => void }) {
  return (
    <Pressable role="button" onPress={onPress} style={styles.opener}>
      <Text style={styles.text}>{label}</Text>
    </Pressable>
  )
}

/**
 * Holds its own value, so the two live switches move independently. `startsOn` counts for the
 * first render alone; the disabled switches need no state and are drawn directly.
 */
function SwitchSample({ label, startsOn = false }: { label: string; startsOn?: boolean }) {
  const [value, setValue] = useState(startsOn)
  return <AppSwitch value={value} onValueChange={setValue} accessibilityLabel={label} />
}

const styles = StyleSheet.create({
  samples: { gap: 24, padding: 20 },
  sample: { gap: 10 },
  title: { ...T.compactTitle, color: C.inkSoft },
  states: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
  column: { width: '100%', maxWidth: 480 },
  opener: {
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 12,
    backgroundColor: C.sageSoft,
  },
  text: { ...T.body, color: C.ink },
  sheet: { paddingHorizontal: 22 },
  field: { ...T.body, marginTop: 14, padding: 12, borderRadius: 14, backgroundColor: C.paper },
  row: { ...T.body, paddingVertical: 12, color: C.ink },
})
