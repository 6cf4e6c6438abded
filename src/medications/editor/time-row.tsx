import { Pressable, StyleSheet, View } from 'react-native'
import { ValueButton } from '@/medications/editor/form-rows'
import { InlineDoseStepper } from '@/medications/editor/steppers'
import type { MedicationShape } from '@/medications/medication'
import { DeleteIconMark } from '@/ui/delete-icon'
import { pressOnce } from '@/ui/second-press'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface TimeRowProps {
  label: string
  value: string
  dose: number
  shape: MedicationShape
  unit: string
  onOpen: () => void
  onDoseChange: (dose: number) => void
  onOpenDosePicker: () => void
  onRemove?: () => void
  removeDisabled?: boolean
}

/** One dose of a day: when, and how much. */
export function TimeRow({
  label,
  value,
  dose,
  shape,
  unit,
  onOpen,
  onDoseChange,
  onOpenDosePicker,
  onRemove,
  removeDisabled,
}: TimeRowProps) {
  return (
    <View style={styles.row}>
      <Text style={styles.label}>{label}</Text>
      <ValueButton label={`${label}时间，${value}`} text={value} onPress={onOpen} />
      <View style={styles.amount}>
        <InlineDoseStepper
          label={`${label}用量`}
          value={dose}
          shape={shape}
          unit={unit}
          onChange={onDoseChange}
          onOpenPicker={onOpenDosePicker}
        />
        {onRemove && (
          <Pressable
            role="button"
            aria-label="删除这次用药"
            disabled={removeDisabled}
            onPress={pressOnce(onRemove)}
            style={[styles.remove, removeDisabled && styles.faded]}
          >
            <DeleteIconMark size={18} color={C.inkAffordance} />
          </Pressable>
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  // On a narrow phone the amount stands below the time.
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignContent: 'center',
    alignItems: 'center',
    justifyContent: 'flex-end',
    columnGap: L.space.sm,
    rowGap: L.space.xs,
    minHeight: 56,
    paddingVertical: L.space.xs,
    paddingHorizontal: L.space.lg,
  },
  label: { ...T.bodySm, flexGrow: 1, color: C.ink },
  amount: { flexDirection: 'row', alignItems: 'center', gap: L.space.sm },
  // A finger finds it as far as the stepper beside it and the edge of the row.
  remove: {
    justifyContent: 'center',
    height: L.touchMin,
    marginLeft: -L.space.sm,
    marginRight: -L.space.lg,
    paddingLeft: L.space.sm,
    paddingRight: L.space.lg,
  },
  faded: { opacity: 0.3 },
})
