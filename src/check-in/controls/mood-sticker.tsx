import stickerBlob from '@assets/images/sticker-blob.png'
import { Image, StyleSheet, View } from 'react-native'
import Svg, { Circle, Path } from 'react-native-svg'
import { ChoiceButton } from '@/check-in/controls/choice-button'
import { MOODS, type MoodValue } from '@/check-in/moods'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C } from '@/ui/tokens'

interface MoodStickerProps {
  value?: MoodValue
  /** Called with nothing when the chosen mood is pressed again. */
  onChange: (mood?: MoodValue) => void
}

export function MoodSticker({ value, onChange }: MoodStickerProps) {
  return (
    <View style={styles.row}>
      {MOODS.map(({ value: mood, labelKey, selectorColor, tilt }) => {
        const active = mood === value
        return (
          <ChoiceButton
            key={mood}
            label={t(labelKey)}
            active={active}
            onPress={() => onChange(active ? undefined : mood)}
            place={styles.cell}
            style={styles.sticker}
          >
            <View
              style={[
                styles.face,
                active ? styles.chosenFace : { ...styles.idleFace, transform: [{ rotate: tilt }] },
              ]}
            >
              {active && (
                <>
                  <View style={[styles.shadow, { boxShadow: `0 6px 14px ${selectorColor}88` }]} />
                  <Image source={stickerBlob} tintColor={selectorColor} style={styles.blob} />
                </>
              )}
              {/* In a view, or a browser draws it under the blob. */}
              <View>
                <MoodFace value={mood} color={active ? C.paper : C.inkSoft} />
              </View>
            </View>
            <Text style={[styles.label, active && { fontWeight: '600', color: selectorColor }]}>
              {t(labelKey)}
            </Text>
          </ChoiceButton>
        )
      })}
    </View>
  )
}

const MOUTHS: Record<MoodValue, string> = {
  happy: 'M7 14 Q12 18 17 14',
  calm: 'M8 14.8 Q12 16.4 16 14.8',
  low: 'M7.5 16 Q12 12.6 16.5 16',
  edgy: 'M8.4 16.2 Q10.6 14.8 12 15.6 Q13.4 16.4 15.6 15.2',
}

function MoodFace({ value, color }: { value: MoodValue; color: string }) {
  const frowns = value === 'edgy'
  const eyes = { cy: frowns ? 11 : 10, r: 1.4, fill: color }
  const line = { stroke: color, strokeLinecap: 'round', strokeLinejoin: 'round' } as const
  return (
    <Svg width={26} height={26} viewBox="0 0 24 24" fill="none">
      {frowns && <Path d="M6.6 8.4L10 9.5M17.4 8.4L14 9.5" strokeWidth={1.6} {...line} />}
      <Circle cx={9} {...eyes} />
      <Circle cx={15} {...eyes} />
      <Path d={MOUTHS[value]} strokeWidth={1.8} {...line} />
    </Svg>
  )
}

const FACE_SIZE = 46

const styles = StyleSheet.create({
  row: { flexDirection: 'row', minHeight: 78 },
  cell: { flex: 1 },
  sticker: { flexGrow: 1, alignItems: 'center', gap: 7 },
  face: {
    alignItems: 'center',
    justifyContent: 'center',
    width: FACE_SIZE,
    height: FACE_SIZE,
    borderRadius: FACE_SIZE / 2,
  },
  idleFace: { backgroundColor: C.paperWarm },
  chosenFace: { transform: [{ scale: 1.06 }] },
  shadow: { position: 'absolute', inset: 5, borderRadius: FACE_SIZE / 2 },
  blob: { position: 'absolute', width: FACE_SIZE, height: FACE_SIZE },
  label: { fontSize: 11, textAlign: 'center', color: C.inkSoft },
})
