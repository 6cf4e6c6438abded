import Svg, { Circle, Path } from 'react-native-svg'
import { C } from '@/ui/tokens'

interface ChoiceMarkProps {
  selected: boolean
  /** The colour of the empty mark. */
  ring?: string
}

/** Tells whether a row is chosen. */
export function ChoiceMark({ selected, ring = C.inkGhost }: ChoiceMarkProps) {
  return (
    <Svg aria-hidden width={22} height={22} viewBox="0 0 22 22" fill="none">
      <Circle
        cx={11}
        cy={11}
        r={9.5}
        fill={selected ? C.sage : 'none'}
        stroke={selected ? C.sage : ring}
        strokeWidth={1.5}
      />
      {selected && (
        <Path
          d="M6.8 11.3 9.7 14.1 15.2 8.2"
          stroke={C.paper}
          strokeWidth={1.8}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      )}
    </Svg>
  )
}
