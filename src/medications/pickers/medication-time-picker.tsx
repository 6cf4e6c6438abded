import { useContext, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { formatMedicationTime, parseMedicationTime } from '@/medications/pickers/medication-time'
import { PickerHeader, PickerSheet } from '@/medications/pickers/picker-sheet'
import {
  WHEEL_HEIGHT,
  WHEEL_MIDDLE,
  WHEEL_ROW_HEIGHT,
  Wheel,
  type WheelHandle,
  type WheelRow,
  wheelBand,
} from '@/medications/pickers/wheel'
import { SheetRoom } from '@/ui/bottom-sheet'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface MedicationTimePickerProps {
  visible: boolean
  /** Such as "08:30". */
  value: string
  title: string
  onCancel: () => void
  onConfirm: (time: string) => void
}

export function MedicationTimePicker({ visible, ...choice }: MedicationTimePickerProps) {
  return (
    <PickerSheet visible={visible} value={choice.value} onCancel={choice.onCancel}>
      <TimeChoice {...choice} />
    </PickerSheet>
  )
}

const numbersUpTo = (count: number, unit: string) =>
  Array.from({ length: count }, (_, number): WheelRow => ({
    text: String(number).padStart(2, '0'),
    name: `${number}${unit}`,
  }))
const HOURS = numbersUpTo(24, '时')
const MINUTES = numbersUpTo(60, '分')

function TimeChoice({
  value,
  title,
  onCancel,
  onConfirm,
}: Omit<MedicationTimePickerProps, 'visible'>) {
  const [{ hour, minute }, setTime] = useState(() => parseMedicationTime(value))
  const hours = useRef<WheelHandle>(null)
  const minutes = useRef<WheelHandle>(null)
  const time = formatMedicationTime(hour, minute)
  // On a phone held sideways it would push the chosen row off the screen.
  const hasRoomForPreview = useContext(SheetRoom) > 460
  return (
    <>
      <PickerHeader
        title={title}
        cancelName="取消选择时间"
        confirmName={`确认时间${time}`}
        onCancel={onCancel}
        onConfirm={() =>
          onConfirm(
            formatMedicationTime(hours.current!.standingRow(), minutes.current!.standingRow()),
          )
        }
      />
      {hasRoomForPreview && (
        <Text aria-live="polite" style={styles.preview}>
          {time}
        </Text>
      )}
      <View style={styles.frame}>
        <View style={styles.band} />
        <View style={styles.column}>
          <View style={styles.label}>
            <Text style={styles.labelText}>小时</Text>
          </View>
          <Wheel
            ref={hours}
            rows={HOURS}
            selectedRow={hour}
            onSelect={(row) => setTime((before) => ({ ...before, hour: row }))}
          />
        </View>
        <View style={styles.colon}>
          <Text style={styles.colonText}>:</Text>
        </View>
        <View style={styles.column}>
          <View style={styles.label}>
            <Text style={styles.labelText}>分钟</Text>
          </View>
          <Wheel
            ref={minutes}
            rows={MINUTES}
            selectedRow={minute}
            onSelect={(row) => setTime((before) => ({ ...before, minute: row }))}
          />
        </View>
      </View>
    </>
  )
}

const LABEL_HEIGHT = 28

const styles = StyleSheet.create({
  preview: {
    ...T.numHero,
    marginTop: L.space.lg,
    letterSpacing: 1,
    textAlign: 'center',
    color: C.ink,
  },
  frame: {
    flexDirection: 'row',
    justifyContent: 'center',
    height: WHEEL_HEIGHT + LABEL_HEIGHT,
    marginTop: L.space.sm,
  },
  band: { ...wheelBand, top: LABEL_HEIGHT + WHEEL_MIDDLE, width: 256, alignSelf: 'center' },
  column: { width: 112 },
  label: { alignItems: 'center', justifyContent: 'center', height: LABEL_HEIGHT },
  labelText: { ...T.labelCjk, color: C.inkMute },
  colon: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 32,
    height: WHEEL_ROW_HEIGHT,
    marginTop: LABEL_HEIGHT + WHEEL_MIDDLE,
  },
  colonText: { ...T.numMd, color: C.sageDeep },
})
