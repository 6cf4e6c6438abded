import Svg, { Path } from 'react-native-svg'
import { C } from '@/ui/tokens'

const paths = {
  envelope:
    'M4.5 4.5h11a2 2 0 0 1 2 2v7a2 2 0 0 1-2 2h-11a2 2 0 0 1-2-2v-7a2 2 0 0 1 2-2ZM3.2 6.2 10 11l6.8-4.8',
  shield: 'M10 2.6 16 5v4.6c0 3.6-2.3 6.3-6 7.8-3.7-1.5-6-4.2-6-7.8V5ZM7.3 10l1.9 1.9 3.5-3.7',
  pulse: 'M2.5 10.5h3l2-5 3.4 9 2-5.2h2.2M17.2 9.3h.1',
  update: 'M16.8 10.6A6.8 6.8 0 1 1 15.6 6.1M16 2.9v3.4h-3.4M10 6.5V10l2.4 1.5',
  speech:
    'M4.5 3.7h11a2 2 0 0 1 2 2v6a2 2 0 0 1-2 2H9.2l-3.6 3v-3H4.5a2 2 0 0 1-2-2v-6a2 2 0 0 1 2-2ZM6.4 7.4h7.2M6.4 10.2h4.4',
  page: 'M5.5 2.6h6l4 4v9.8a1 1 0 0 1-1 1h-9a1 1 0 0 1-1-1V3.6a1 1 0 0 1 1-1ZM11.5 2.6v4h4',
  leave: 'M8.2 3.5H5.5a2 2 0 0 0-2 2v9a2 2 0 0 0 2 2h2.7M12.9 6.6l3.4 3.4-3.4 3.4M16 10H8',
} as const

interface MeIconProps {
  name: keyof typeof paths
  color?: string
}

export function MeIcon({ name, color = C.sageDeep }: MeIconProps) {
  return (
    <Svg width={20} height={20} viewBox="0 0 20 20" fill="none" aria-hidden>
      <Path
        d={paths[name]}
        stroke={color}
        strokeWidth={1.5}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  )
}
