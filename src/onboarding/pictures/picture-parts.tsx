import type { ReactNode } from 'react'
import Svg, {
  ClipPath,
  Defs,
  G,
  LinearGradient,
  Path,
  Rect,
  Stop,
  type SvgProps,
} from 'react-native-svg'
import { DRAWN_WORDS } from '@/onboarding/pictures/drawn-words'
import { C } from '@/ui/tokens'

interface TileProps extends SvgProps {
  /** Tells the pictures of one page apart. */
  name: string
  tint: string
  children: ReactNode
}

/** The rounded ground of every picture, 338 wide and 220 high. */
export function Tile({ name, tint, children, ...surface }: TileProps) {
  return (
    <Svg width="100%" viewBox="0 0 338 220" preserveAspectRatio="xMidYMid meet" {...surface}>
      <Defs>
        <ClipPath id={`${name}-edge`}>
          <Rect width={338} height={220} rx={26} />
        </ClipPath>
        <LinearGradient id={`${name}-ground`} x1="0" y1="0" x2="0.7" y2="1">
          <Stop offset="0" stopColor={tint} />
          <Stop offset="1" stopColor={C.paper} />
        </LinearGradient>
      </Defs>
      <G clipPath={`url(#${name}-edge)`}>
        <Rect width={338} height={220} fill={`url(#${name}-ground)`} />
        {children}
      </G>
    </Svg>
  )
}

interface WordProps {
  name: keyof typeof DRAWN_WORDS
  x: number
  /** Of the line that the letters stand on. */
  y: number
  color: string
  /** Which end of the word stands at `x`. */
  end?: 'left' | 'middle' | 'right'
}

export function Word({ name, x, y, color, end = 'left' }: WordProps) {
  const { width, path } = DRAWN_WORDS[name]
  const left = x - width * { left: 0, middle: 0.5, right: 1 }[end]
  return <Path d={path} fill={color} transform={`translate(${left} ${y})`} />
}

/** A leaf whose tip points to the top right. */
export function Leaf({ x, y, scale, opacity }: Record<'x' | 'y' | 'scale' | 'opacity', number>) {
  return (
    <G transform={`translate(${x} ${y}) scale(${scale})`} opacity={opacity}>
      <Path d="M0 80C-6 36 22 6 84 0 82 58 50 90 0 80Z" fill={C.sage} />
      <Path
        d="M4 77C26 50 50 26 80 4"
        stroke={C.paper}
        strokeOpacity={0.5}
        strokeWidth={2}
        fill="none"
      />
    </G>
  )
}
