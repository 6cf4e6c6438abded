import { Image, Pressable, StyleSheet, View } from 'react-native'
import Svg, { Line } from 'react-native-svg'
import type { HandedOver } from '@/capture/handed-over'
import { CaptureIcon, type CaptureIconName } from '@/capture/icons'
import type { StitchDirection } from '@/capture/stitching/stitch-layout'
import { pressOnce } from '@/ui/second-press'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import { TouchSlop } from '@/ui/touch-slop'
import { useViewUri } from '@/ui/use-view-uri'

type Fragment = HandedOver['/upload/stitch'][number]

interface StitchFragmentProps {
  fragment: Fragment
  /** From 0. */
  position: number
  count: number
  direction: StitchDirection
  /** Without one, it is as wide as its card. */
  width?: number
  onMove: (from: number, to: number) => void
  onEnlarge: (fragment: Fragment) => void
  onRemove: (fragment: Fragment) => void
}

/** One screenshot in its place in the row, with the means to change that. */
export function StitchFragment({
  fragment,
  position,
  count,
  direction,
  width,
  onMove,
  onEnlarge,
  onRemove,
}: StitchFragmentProps) {
  const viewUri = useViewUri(fragment.uri)
  const isRow = direction === 'h'
  return (
    <View style={{ width, aspectRatio: fragment.width / fragment.height }}>
      {viewUri && (
        <Image source={{ uri: viewUri }} resizeMode="contain" style={StyleSheet.absoluteFill} />
      )}
      {position > 0 && <StitchSeam direction={direction} />}
      <Text allowFontScaling={false} style={styles.badge}>
        {position + 1}
      </Text>
      <View style={styles.tools}>
        <Tool
          icon={isRow ? 'left' : 'up'}
          label={isRow ? '前移' : '上移'}
          disabled={position === 0}
          onPress={() => onMove(position, position - 1)}
        />
        <Tool
          icon={isRow ? 'right' : 'down'}
          label={isRow ? '后移' : '下移'}
          disabled={position === count - 1}
          onPress={() => onMove(position, position + 1)}
        />
        <Tool icon="enlarge" label="放大查看" onPress={() => onEnlarge(fragment)} />
        <Tool icon="trash" label="删除" onPress={() => onRemove(fragment)} />
      </View>
    </View>
  )
}

interface ToolProps {
  icon: CaptureIconName
  label: string
  disabled?: boolean
  onPress: () => void
}

function Tool({ icon, label, disabled = false, onPress }: ToolProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={pressOnce(onPress)}
      style={({ pressed }) => [styles.tool, pressed && styles.pressed]}
    >
      <TouchSlop by={4} />
      <CaptureIcon name={icon} color={disabled ? C.inkGhost : C.ink} size={18} />
    </Pressable>
  )
}

/** Where two screenshots will meet. */
function StitchSeam({ direction }: { direction: StitchDirection }) {
  const isRow = direction === 'h'
  return (
    <View aria-hidden style={[styles.seam, isRow ? styles.standingSeam : styles.lyingSeam]}>
      <View style={styles.notch} />
      <Svg style={isRow ? styles.standingLine : styles.lyingLine}>
        <Line
          x1={isRow ? '50%' : '0%'}
          y1={isRow ? '0%' : '50%'}
          x2={isRow ? '50%' : '100%'}
          y2={isRow ? '100%' : '50%'}
          stroke={C.sage}
          strokeWidth={1.5}
          strokeDasharray="6 5"
        />
      </Svg>
      <View style={styles.notch} />
    </View>
  )
}

const SEAM = 14

const styles = StyleSheet.create({
  badge: {
    ...T.monoSm,
    position: 'absolute',
    top: L.space.md,
    left: L.space.md,
    overflow: 'hidden',
    minWidth: 26,
    height: 26,
    borderRadius: 13,
    lineHeight: 26,
    textAlign: 'center',
    color: C.paper,
    backgroundColor: C.sage,
  },
  tools: {
    position: 'absolute',
    top: L.space.sm,
    right: L.space.sm,
    flexDirection: 'row',
    gap: L.space.xs,
  },
  tool: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 38,
    height: 38,
    borderWidth: 1,
    borderColor: C.line,
    borderRadius: L.radius.control,
    backgroundColor: C.creamOverlay,
  },
  pressed: { backgroundColor: C.sageSoft },
  seam: { position: 'absolute', alignItems: 'center', pointerEvents: 'none' },
  lyingSeam: { top: -SEAM / 2, right: -SEAM / 2, left: -SEAM / 2, flexDirection: 'row' },
  standingSeam: { top: -SEAM / 2, bottom: -SEAM / 2, left: -SEAM / 2 },
  lyingLine: { flex: 1, height: SEAM },
  standingLine: { flex: 1, width: SEAM },
  notch: {
    width: SEAM,
    height: SEAM,
    borderWidth: 1,
    borderColor: C.line,
    borderRadius: SEAM / 2,
    backgroundColor: C.cream,
  },
})
