import Svg, { Path } from 'react-native-svg'
import { C } from '@/ui/tokens'

/** At the end of a row that leads somewhere. */
export const RowArrow = ({ color = C.inkGhost }: { color?: string }) => (
  <Svg width={8} height={14} viewBox="0 0 8 14" fill="none" aria-hidden>
    <Path
      d="M1.2 1.2 6.8 7l-5.6 5.8"
      stroke={color}
      strokeWidth={1.6}
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  </Svg>
)
