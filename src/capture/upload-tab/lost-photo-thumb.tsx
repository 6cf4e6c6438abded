import { Image, StyleSheet, View } from 'react-native'
import Svg from 'react-native-svg'
import type { LostPhoto } from '@/capture/lost-photos'
import { Masks } from '@/capture/privacy-mask/mask-layer'
import { C, L } from '@/ui/tokens'
import { useSharpPicture } from '@/ui/use-sharp-picture'

const WIDTH = 72

/** The photo, small, and covered where the person had painted over it. */
export function LostPhotoThumb({ photo: { uri, note } }: { photo: LostPhoto }) {
  const picture = useSharpPicture(uri)
  const masks = note?.masks ?? []
  const size = picture?.size
  // Without its size nobody knows where the masks belong.
  const isShown = picture?.uri && (size || masks.length === 0)
  const frame = size && { width: WIDTH, height: (WIDTH * size.height) / size.width }
  return (
    <View style={styles.thumb}>
      {isShown && <Image source={{ uri: picture.uri! }} style={StyleSheet.absoluteFill} />}
      {isShown && frame && masks.length > 0 && (
        <Svg
          viewBox={`0 0 ${frame.width} ${frame.height}`}
          // Lies as the picture does, which fills the place and loses its edges.
          preserveAspectRatio="xMidYMid slice"
          style={StyleSheet.absoluteFill}
        >
          <Masks masks={masks} frame={frame} />
        </Svg>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  thumb: {
    width: WIDTH,
    overflow: 'hidden',
    borderRadius: L.radius.control,
    backgroundColor: C.paperWarm,
  },
})
