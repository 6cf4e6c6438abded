import Svg, { Path } from 'react-native-svg'
import { C } from '@/ui/tokens'

const paths = {
  envelope:
    'M4.5 4.5h11a2 2 0 0 1 2 2v7a2 2 0 0 1-2 2h-11a2 2 0 0 1-2-2v-7a2 2 0 0 1 2-2ZM3.2 6.2 10 11l6.8-4.8',
  shield: 'M10 2.6 16 5v4.6c0 3.6-2.3 6.3-6 7.8-3.7-1.5-6-4.2-6-7.8V5ZM7.3 10l1.9 1.9 3.5-3.7',
  calendar:
    'M4.5 4.3h11A1.7 1.7 0 0 1 17.2 6v9.3a1.7 1.7 0 0 1-1.7 1.7h-11a1.7 1.7 0 0 1-1.7-1.7V6a1.7 1.7 0 0 1 1.7-1.7ZM2.8 8.2h14.4M6.8 2.7v3.1M13.2 2.7v3.1M12.8 12.8h.7',
  capsule: 'M6.4 5.8h7.2a4.2 4.2 0 0 1 0 8.4H6.4a4.2 4.2 0 0 1 0-8.4ZM10 5.8v8.4',
  bell: 'M4.6 13.6h10.8c-1.1-1.2-1.6-2.4-1.6-4.9a3.8 3.8 0 0 0-7.6 0c0 2.5-.5 3.7-1.6 4.9ZM8.5 16.1a1.7 1.7 0 0 0 3 0M10 3.2v1.6',
  pulse: 'M2.5 10.5h3l2-5 3.4 9 2-5.2h2.2M17.2 9.3h.1',
  cloud: 'M6.2 15.4h7.9a3.3 3.3 0 0 0 .6-6.5 4.9 4.9 0 0 0-9.4-.9 3.8 3.8 0 0 0 .9 7.4Z',
  update: 'M16.8 10.6A6.8 6.8 0 1 1 15.6 6.1M16 2.9v3.4h-3.4M10 6.5V10l2.4 1.5',
  speech:
    'M4.5 3.7h11a2 2 0 0 1 2 2v6a2 2 0 0 1-2 2H9.2l-3.6 3v-3H4.5a2 2 0 0 1-2-2v-6a2 2 0 0 1 2-2ZM6.4 7.4h7.2M6.4 10.2h4.4',
  page: 'M5.5 2.6h6l4 4v9.8a1 1 0 0 1-1 1h-9a1 1 0 0 1-1-1V3.6a1 1 0 0 1 1-1ZM11.5 2.6v4h4',
  pageOfText:
    'M5.5 2.6h6l4 4v9.8a1 1 0 0 1-1 1h-9a1 1 0 0 1-1-1V3.6a1 1 0 0 1 1-1ZM11.5 2.6v4h4M7.3 10h5.4M7.3 13.2h5.4',
  person:
    'M10 9.6a3.3 3.3 0 1 0 0-6.6 3.3 3.3 0 0 0 0 6.6ZM3.8 17c.3-3.3 2.8-5 6.2-5s5.9 1.7 6.2 5',
  leave: 'M8.2 3.5H5.5a2 2 0 0 0-2 2v9a2 2 0 0 0 2 2h2.7M12.9 6.6l3.4 3.4-3.4 3.4M16 10H8',
} as const

/** Parts that are filled, softly. */
const tinted: Partial<Record<keyof typeof paths, string>> = {
  capsule: 'M10 5.8H6.4a4.2 4.2 0 0 0 0 8.4H10Z',
}

interface MeIconProps {
  name: keyof typeof paths
  color?: string
}

export function MeIcon({ name, color = C.sageDeep }: MeIconProps) {
  return (
    <Svg width={20} height={20} viewBox="0 0 20 20" fill="none" aria-hidden>
      {tinted[name] && <Path d={tinted[name]} fill={color} opacity={0.25} />}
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
