import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Path, Rect } from 'react-native-svg'
import { C } from '@/ui/tokens'

const round = { strokeLinecap: 'round', strokeLinejoin: 'round' } as const

function Tile({ color, children }: { color: string; children: ReactNode }) {
  return (
    <View aria-hidden style={[styles.tile, { backgroundColor: color }]}>
      <Svg width={22} height={22} viewBox="0 0 24 24" fill="none">
        {children}
      </Svg>
    </View>
  )
}

/** A house with a heart in it. */
export function HospitalIcon() {
  return (
    <Tile color={C.sageSoft}>
      <Path d="M4 10.5 12 4l8 6.5V20H4Z" stroke={C.sage} strokeWidth={1.6} {...round} />
      <Path
        d="M12 16.8c-2-1.3-3.2-2.4-3.2-3.8a1.7 1.7 0 0 1 3.2-.8 1.7 1.7 0 0 1 3.2.8c0 1.4-1.2 2.5-3.2 3.8Z"
        fill={C.sage}
      />
    </Tile>
  )
}

interface PaperThumbProps {
  color?: string
  backgroundColor?: string
}

export function PaperThumb({ color = C.sage, backgroundColor = C.sageSoft }: PaperThumbProps) {
  return (
    <Tile color={backgroundColor}>
      <Rect
        x={6}
        y={4}
        width={12}
        height={16}
        rx={2}
        fill={C.paper}
        stroke={color}
        strokeWidth={1.5}
      />
      <Path d="M9 9h6M9 12h6M9 15h3.5" stroke={color} strokeWidth={1.4} {...round} />
    </Tile>
  )
}

export function CameraIcon() {
  return (
    <Tile color={C.sageSoft}>
      <Path
        d="M4 8.5h3.6L9.2 6h5.6l1.6 2.5H20V18H4ZM12 15.8a2.9 2.9 0 1 0 0-5.8 2.9 2.9 0 0 0 0 5.8Z"
        stroke={C.sage}
        strokeWidth={1.6}
        {...round}
      />
    </Tile>
  )
}

export function PictureIcon() {
  return (
    <Tile color={C.skySoft}>
      <Path
        d="M5 5h14v14H5ZM5.5 16l4-4 3.2 3.2 2.2-2.2 3.8 3.5M14.8 9.8a.6.6 0 1 0 0-1.2.6.6 0 0 0 0 1.2Z"
        stroke={C.skyText}
        strokeWidth={1.6}
        {...round}
      />
    </Tile>
  )
}

/** Two frames, one above the other, and the seam between them. */
export function StitchIcon() {
  return (
    <Tile color={C.amberSoft}>
      <Path d="M7 10V5h10v5M7 14v5h10v-5" stroke={C.amberText} strokeWidth={1.6} {...round} />
      <Path d="M4 12h16" stroke={C.amberText} strokeWidth={1.6} strokeDasharray="2.4 2.4" />
    </Tile>
  )
}

const styles = StyleSheet.create({
  tile: {
    flexShrink: 0,
    alignItems: 'center',
    justifyContent: 'center',
    width: 38,
    height: 38,
    borderRadius: 12,
  },
})
