import { useMemo, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { fmtDose } from '@/medications/dose-text'
import { doseOptionsForShape, normalizeDoseForShape } from '@/medications/doses'
import type { MedicationShape } from '@/medications/medication'
import { PickerHeader, PickerSheet } from '@/medications/pickers/picker-sheet'
import { Wheel, WHEEL_MIDDLE, type WheelHandle, wheelBand } from '@/medications/pickers/wheel'
import { L } from '@/ui/tokens'

interface MedicationDosePickerProps {
  visible: boolean
  value: number | undefined
  shape: MedicationShape
  unit: string
  title: string
  onCancel: () => void
  onConfirm: (dose: number) => void
}

export function MedicationDosePicker({ visible, ...choice }: MedicationDosePickerProps) {
  return (
    <PickerSheet visible={visible} value={choice.value} onCancel={choice.onCancel}>
      <DoseChoice {...choice} />
    </PickerSheet>
  )
}

function DoseChoice({
  value,
  shape,
  unit,
  title,
  onCancel,
  onConfirm,
}: Omit<MedicationDosePickerProps, 'visible'>) {
  const [before] = useState(() => normalizeDoseForShape(value, shape))
  const doses = useMemo(() => doseOptionsForShape(shape), [shape])
  const rows = useMemo(
    () => doses.map((dose) => ({ text: fmtDose(dose), unit, name: fmtDose(dose) + unit })),
    [doses, unit],
  )
  const [selectedRow, setSelectedRow] = useState(() => doses.indexOf(before))
  const wheel = useRef<WheelHandle>(null)
  return (
    <>
      <PickerHeader
        title={title}
        hint="按实际医嘱记录"
        cancelName="取消选择用量"
        confirmName={`确认${rows[selectedRow]!.name}`}
        onCancel={onCancel}
        onConfirm={() => onConfirm(doses[wheel.current!.standingRow()]!)}
      />
      <View style={styles.frame}>
        <View style={styles.band} />
        <Wheel
          ref={wheel}
          rows={rows}
          selectedRow={selectedRow}
          selectsInPassing
          onSelect={setSelectedRow}
        />
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  frame: { marginTop: L.space.lg },
  band: { ...wheelBand, top: WHEEL_MIDDLE, left: L.space.xxl, right: L.space.xxl },
})
