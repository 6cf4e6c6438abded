import { StyleSheet, View } from 'react-native'
import Svg, { Circle, Path } from 'react-native-svg'
import type { LocalPhoto } from '@/check-in/photos/photo-store'
import { photoTagColor } from '@/check-in/photos/photo-tags'
import { PhotoThumbnail } from '@/check-in/photos/photo-thumbnail'
import { useLegacyImageUri } from '@/store/legacy-compatible-image'
import { C } from '@/ui/tokens'

/** A small photo of a day, with a dot in the colour of what it shows. */
export function DayPhoto({ photo, size }: { photo: LocalPhoto; size: number }) {
  const { hasFailed, noteFailure } = useLegacyImageUri(photo.thumbUri ?? photo.uri)
  return (
    <View style={{ width: size, height: size }}>
      <View style={styles.frame}>
        {hasFailed && <CameraGlyph size={size / 2.4} />}
        <PhotoThumbnail photo={photo} onError={noteFailure} style={StyleSheet.absoluteFill} />
      </View>
      {photo.tag && <View style={[styles.tag, { backgroundColor: photoTagColor(photo.tag) }]} />}
    </View>
  )
}

export const CameraGlyph = ({ size }: { size: number }) => (
  <Svg aria-hidden width={size} height={size} viewBox="0 0 16 16" fill="none">
    <Path
      d="M2 5.500h2.600L6 3.500h4l1.4 2H14v7.500H2Z"
      stroke={C.sageDeep}
      strokeWidth={1.2}
      strokeLinejoin="round"
    />
    <Circle cx={8} cy={9} r={2.1} stroke={C.sageDeep} strokeWidth={1.2} />
  </Svg>
)

const styles = StyleSheet.create({
  frame: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: 10,
    backgroundColor: C.sageSoft,
  },
  tag: {
    position: 'absolute',
    right: -2,
    bottom: -2,
    width: 8,
    height: 8,
    borderRadius: 4,
    borderWidth: 1,
    borderColor: C.paper,
  },
})
