import Svg, { Path } from 'react-native-svg'
import { C } from '@/ui/tokens'

/** At the right of what opens on a press. */
export function RowChevron({ color = C.inkGhost }: { color?: string }) {
  return (
    <Svg aria-hidden width={8} height={12} viewBox="0 0 8 12" fill="none">
      <Path
        d="M1.5 1.5 6 6 1.5 10.5"
        stroke={color}
        strokeWidth={1.8}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  )
}
