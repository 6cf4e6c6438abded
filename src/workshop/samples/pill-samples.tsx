/*
 * Draws the pill pictures in their shapes, colours and states, followed by the controls with which
 * doses are ticked off. The pictures are fixed, while the controls share three pieces of state. A
 * press on one therefore shows in the others that read the same value: `taken` links dose blocks,
 * pill row and chips, and `amount` links the two clusters.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { MED_COLORS, colorKeyToValue } from '@/medications/medication-colours'
import { MedicationDoseBlock } from '@/medications/pills/medication-dose-block'
import { PillCluster, PillRow, PillStack } from '@/medications/pills/pill-doses'
import { PillVisual } from '@/medications/pills/pill-visual'
import { MedicationSideEffectCheckInCard } from '@/medications/side-effects/medication-side-effect-check-in-card'
import type { MedicationSideEffectSelection } from '@/medications/side-effects/side-effect-selection'
import { Chip } from '@/ui/chip'

const shapes = ['capsule', 'round', 'oblong', 'syringe'] as const
/**
 * Props spread onto `PillVisual`: as it is, halved, and not taken. Three looks of four shapes make
 * twelve rows.
 */
const looks = [{}, { half: true }, { isTaken: false }]
/**
 * Later code picks from this list by position. The dose blocks use `index * 4`, that is 0, 4, 8
 * and 12, so it needs at least 13 colours; the `!` there quiets the compiler and checks nothing.
 */
const colours = MED_COLORS.map(({ key }) => colorKeyToValue(key))

/** Every shape in every colour, halved and untaken too, and doses to tick off. */
export function PillSamples() {
  const [taken, setTaken] = useState(true)
  // Shared by the clusters with plans of 2.5 and 6, so a change in one moves both.
  const [amount, setAmount] = useState(1)
  const [effects, setEffects] = useState<MedicationSideEffectSelection>({})
  // The fourth dose block, the syringe, is held at untaken and gets no `onToggle`, which shows the
  // block without a way to tick it. The row of three pills has its first pill alone follow
  // `taken`.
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
          name="羟氯喹"
          time="08:00"
          dose={1.5}
          color={colours[index * 4]!}
          shape={shape}
          unit={shape === 'syringe' ? '支' : '片'}
          taken={index === 3 ? false : taken}
          onToggle={index === 3 ? undefined : () => setTaken(!taken)}
        />
      ))}
      {[2.5, 6].map((plan) => (
        <PillCluster
          key={plan}
          color={colours[0]!}
          shape="round"
          plan={plan}
          taken={amount}
          onChange={setAmount}
        />
      ))}
      <PillStack color={colours[5]!} count={4.5} />
      <PillRow
        total={3}
        takenIndices={new Set(taken ? [0] : [])}
        onToggle={() => setTaken(!taken)}
      />
      <View style={styles.row}>
        <Chip label="羟氯喹" active={taken} onPress={() => setTaken(!taken)} />
        <Chip label="其他" variant="alert" active={!taken} onPress={() => setTaken(!taken)} />
      </View>
      <MedicationSideEffectCheckInCard
        medications={[
          { name: '羟氯喹', color: colours[0]! },
          { name: '他克莫司', color: colours[5]! },
        ]}
        value={effects}
        onChange={setEffects}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  samples: { gap: 12, maxWidth: 480, padding: 20 },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
})
