import Svg, { Path } from 'react-native-svg'
import { shortLeaf, tallLeaf } from '@/ui/brand-shapes'
import { C } from '@/ui/tokens'

interface LeafSprigProps {
  size?: number
  /** Colour of the taller leaf. */
  color?: string
  opacity?: number
}

/** Two leaves that decorate a quiet corner. */
export function LeafSprig({ size = 130, color = C.sage, opacity = 0.35 }: LeafSprigProps) {
  return (
    <Svg width={size} height={size} viewBox="0 0 130 130" opacity={opacity} aria-hidden>
      <Path d={tallLeaf} fill={color} />
      <Path d={shortLeaf} fill={C.sageMid} fillOpacity={0.6} />
    </Svg>
  )
}
