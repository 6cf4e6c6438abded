import { memo, useSyncExternalStore } from 'react'
import { StyleSheet } from 'react-native'
import Svg, { Path, Rect } from 'react-native-svg'
import type { MaskEditor } from '@/capture/privacy-mask/mask-editor'
import {
  isPrivacyStroke,
  type PrivacyRedaction,
  privacyStrokeToSvgPath,
  privacyStrokeWidthForFrame,
} from '@/capture/privacy-mask/privacy-redaction'
import type { PictureSize } from '@/platform/pictures.types'
import { C, L } from '@/ui/tokens'

const { maskRadius, selectionWidth } = L.privacyMask

interface LayerProps {
  editor: MaskEditor
  frame: PictureSize
}

/** Masks as the person sees them: white, and outlined so that they show on white paper. */
export function MaskLayer({ editor, frame }: LayerProps) {
  const masks = useSyncExternalStore(editor.subscribe, () => editor.getState().masks)
  return (
    <Svg width={frame.width} height={frame.height} style={styles.layer}>
      <Masks masks={masks} frame={frame} />
    </Svg>
  )
}

interface MasksProps {
  masks: readonly PrivacyRedaction[]
  frame: PictureSize
}

export const Masks = ({ masks, frame }: MasksProps) =>
  masks.map((mask) => <Mask key={mask.id} mask={mask} frame={frame} />)

/**
 * The stroke under the finger has a layer of its own, no larger than it is: a phone draws the whole layer anew for
 * each point.
 */
export function ActiveStroke({ editor, frame }: LayerProps) {
  const stroke = useSyncExternalStore(editor.subscribe, () => editor.getState().activeStroke)
  if (!stroke) return null
  const x = stroke.x * frame.width - selectionWidth
  const y = stroke.y * frame.height - selectionWidth
  const width = stroke.w * frame.width + 2 * selectionWidth
  const height = stroke.h * frame.height + 2 * selectionWidth
  return (
    <Svg
      width={width}
      height={height}
      viewBox={`${x} ${y} ${width} ${height}`}
      style={[styles.layer, { left: x, top: y }]}
    >
      <Mask mask={stroke} frame={frame} />
    </Svg>
  )
}

const Mask = memo(function Mask({ mask, frame }: { mask: PrivacyRedaction; frame: PictureSize }) {
  if (!isPrivacyStroke(mask))
    return (
      <Rect
        x={mask.x * frame.width}
        y={mask.y * frame.height}
        width={mask.w * frame.width}
        height={mask.h * frame.height}
        rx={maskRadius}
        fill={C.paper}
        stroke={C.sageMid}
        strokeWidth={selectionWidth}
      />
    )
  const line = {
    d: privacyStrokeToSvgPath(mask, frame),
    fill: 'none',
    strokeLinecap: 'round',
    strokeLinejoin: 'round',
  } as const
  const width = privacyStrokeWidthForFrame(mask, frame)
  return (
    <>
      <Path {...line} stroke={C.sageMid} strokeWidth={width + selectionWidth} />
      <Path {...line} stroke={C.paper} strokeWidth={width} />
    </>
  )
})

const styles = StyleSheet.create({ layer: { position: 'absolute', pointerEvents: 'none' } })
