import { useWindowDimensions } from 'react-native'
import { ChipGrid } from '@/check-in/controls/chip-grid'
import { bodySignalChipColumns } from '@/check-in/controls/chip-rows'
import { SymptomChip } from '@/check-in/controls/symptom-chip'
import { getAdaptiveLayout } from '@/ui/adaptive-layout'
import { triggerTodayChoiceHaptic } from '@/ui/screen-haptics'

interface ChoicesProps {
  options: readonly { value: string; label: string }[]
  selected: readonly string[]
  onSelect: (value: string) => void
}

/** The levels or parts of a body signal, in columns that fit their words. */
export function Choices({ options, selected, onSelect }: ChoicesProps) {
  const { width } = useWindowDimensions()
  const { isWide } = getAdaptiveLayout({ width, purpose: 'form' })
  return (
    <ChipGrid columns={bodySignalChipColumns(options, isWide)}>
      {options.map(({ value, label }) => (
        <SymptomChip
          key={value}
          label={label}
          active={selected.includes(value)}
          onPress={() => {
            triggerTodayChoiceHaptic()
            onSelect(value)
          }}
        />
      ))}
    </ChipGrid>
  )
}
