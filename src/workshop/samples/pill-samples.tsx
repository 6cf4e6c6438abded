import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { MED_COLORS, colorKeyToValue } from '@/medications/medication-colours'
import { MedicationDoseBlock } from '@/medications/pills/medication-dose-block'
import { PillVisual } from '@/medications/pills/pill-visual'

const shapes = ['capsule', 'round', 'oblong', 'syringe'] as const
const looks = [{}, { half: true }, { isTaken: false }]
const colours = MED_COLORS.map(({ key }) => colorKeyToValue(key))

/** Every shape in every colour, halved and untaken too, and doses to tick off. */
export function PillSamples() {
  const [taken, setTaken] = useState(true)
  return (
    <View style={styles.samples}>
      {shapes.flatMap((shape) =>
        looks.map((look, index) => (
          <View key={shape + index} style={styles.row}>
            {colours.map((colour) => (
              <PillVisual key={colour} shape={shape} color={colour} {...look} />
            ))}
          </View>
        )),
      )}
      {shapes.map((shape, index) => (
        <MedicationDoseBlock
          key={shape}
          time="08:00"
          dose={1.5}
          color={colours[index * 4]!}
          shape={shape}
          unit={shape === 'syringe' ? '支' : '片'}
          taken={index === 3 ? false : taken}
          onToggle={index === 3 ? undefined : () => setTaken(!taken)}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  samples: { gap: 12, maxWidth: 480, padding: 20 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
})
