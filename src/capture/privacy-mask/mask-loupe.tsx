import { type ReactNode, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import type { MaskEditor } from '@/capture/privacy-mask/mask-editor'
import { clampPrivacyValue } from '@/capture/privacy-mask/privacy-redaction'
import { C, L } from '@/ui/tokens'

const { loupeSize, loupeScale, loupeOffset, loupeBorderWidth } = L.privacyMask
const CROSS_LENGTH = 24

interface MaskLoupeProps {
  editor: MaskEditor
  /** The picture with its masks, as it is drawn in its frame. */
  children: ReactNode
}

/**
 * Shows, while the person paints, what lies under their finger. It stands ready before: to draw all masks once more
 * would hold up the first touch.
 */
export function MaskLoupe({ editor, children }: MaskLoupeProps) {
  const stroke = useSyncExternalStore(editor.subscribe, () => editor.getState().activeStroke)
  const { stage, frame, viewport } = editor.getState()
  const { x, y } = stroke?.points.at(-1) ?? { x: 0.5, y: 0.5 }
  // From the middle of the frame, where the zoom has its centre too.
  const spot = { x: (x - 0.5) * frame.width, y: (y - 0.5) * frame.height }
  const finger = {
    x: frame.x + frame.width / 2 + viewport.x + spot.x * viewport.scale,
    y: frame.y + frame.height / 2 + viewport.y + spot.y * viewport.scale,
  }
  const offset = finger.y < loupeSize + loupeOffset ? loupeOffset : -loupeOffset
  const place = (middle: number, room: number) =>
    clampPrivacyValue(middle - loupeSize / 2, 0, room - loupeSize)
  const scale = viewport.scale * loupeScale
  const inner = loupeSize / 2 - loupeBorderWidth
  return (
    <View
      aria-hidden
      style={[
        styles.loupe,
        {
          opacity: stroke ? 1 : 0,
          left: place(finger.x, stage.width),
          top: place(finger.y + offset, stage.height),
        },
      ]}
    >
      <View
        style={{
          position: 'absolute',
          left: inner - frame.width / 2,
          top: inner - frame.height / 2,
          width: frame.width,
          height: frame.height,
          transform: [{ translateX: -spot.x * scale }, { translateY: -spot.y * scale }, { scale }],
        }}
      >
        {children}
      </View>
      <View style={[styles.cross, { width: CROSS_LENGTH, height: 1 }]} />
      <View style={[styles.cross, { width: 1, height: CROSS_LENGTH }]} />
    </View>
  )
}

const styles = StyleSheet.create({
  loupe: {
    position: 'absolute',
    alignItems: 'center',
    justifyContent: 'center',
    width: loupeSize,
    height: loupeSize,
    overflow: 'hidden',
    borderWidth: loupeBorderWidth,
    borderColor: C.paper,
    borderRadius: loupeSize / 2,
    backgroundColor: C.paper,
    boxShadow: '0 6px 18px rgba(34,49,43,0.24)',
    pointerEvents: 'none',
  },
  cross: { position: 'absolute', backgroundColor: C.sage },
})
