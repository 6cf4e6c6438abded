import Svg, { Path, Rect } from 'react-native-svg'
import { C } from '@/ui/tokens'

const pen = {
  stroke: C.ink,
  strokeWidth: 2,
  strokeLinecap: 'round',
  strokeLinejoin: 'round',
} as const

/** An envelope. */
export function EmailIcon({ size = 20 }: { size?: number }) {
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none" aria-hidden>
      <Rect x={2.5} y={4.5} width={19} height={15} rx={3.4} {...pen} />
      <Path d="M4 7.2 12 12.4 20 7.2" {...pen} />
    </Svg>
  )
}
