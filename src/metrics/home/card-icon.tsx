import Svg, { Path } from 'react-native-svg'
import type { MetricsBoard } from '@/indicators/catalog-entry'
import type { LabCategory } from '@/indicators/indicator-boards'
import { C } from '@/ui/tokens'

export type CardIconName = MetricsBoard | LabCategory

/** Drawn one over the other. What is soft lies under or on the main colour. */
interface Shape {
  fill?: 'main' | 'soft' | 'faint' | 'rose'
  line?: 'main' | 'soft'
  d: string
}

const circle = (x: number, y: number, r: number) =>
  `M${x - r} ${y}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0Z`

const disc: Shape = { fill: 'faint', d: circle(16, 16, 13) }

const SHAPES: Readonly<Record<CardIconName, readonly Shape[]>> = {
  activity: [disc, { line: 'main', d: 'M4 17h6l3-8 5 15 3-7h7' }],
  renal: [
    {
      fill: 'main',
      d: 'M17 4c-6 0-10 6-10 12s4 12 10 12c4 0 7-2.5 7-5.5S20.5 19 20.5 16 24 12.5 24 9.5 21 4 17 4Z',
    },
    { fill: 'soft', d: circle(13.5, 12, 2.2) },
  ],
  blood: [
    { fill: 'main', d: 'M16 3.5S7 13 7 19.5a9 9 0 0 0 18 0C25 13 16 3.5 16 3.5Z' },
    { line: 'soft', d: 'M11.5 19.5a4.5 4.5 0 0 0 4.5 4.5' },
  ],
  inflammation: [
    {
      fill: 'main',
      d: 'M17 3c.5 5.5 8.5 8.5 8.5 16a9.5 9.5 0 0 1-19 0c0-4 2-6.5 4-8.5.3 2 1 3.5 2.5 4.5C13 11 14 6 17 3Z',
    },
    { fill: 'soft', d: 'M16.5 15.5c.5 2.5 3.5 4 3.5 7a4 4 0 0 1-8 0c0-3 3-4 4.5-7Z' },
  ],
  medication_metabolic: [
    { fill: 'main', d: 'M16 3.5 26 7v8.5c0 6-4 10.5-10 13-6-2.5-10-7-10-13V7Z' },
    { line: 'soft', d: 'm11.5 16 3.2 3.2 6-6.4' },
  ],
  pregnancy: [
    {
      fill: 'main',
      d: 'M15 26C7 25 3.5 17 4.5 8c7 1 10.5 8 10.5 18ZM17 26c8-1 11.5-9 10.5-18C20.5 9 17 16 17 26Z',
    },
    { fill: 'rose', d: circle(16, 17.5, 4.6) },
  ],
  cbc: [
    disc,
    { fill: 'main', d: `${circle(12, 12, 3.8)}${circle(21, 14.5, 3.2)}${circle(15, 21.5, 3.2)}` },
  ],
  biochem: [
    {
      fill: 'main',
      d: 'M12 4h8v2.5h-1.5V12L26 25c.8 1.5-.2 3-1.8 3H7.8C6.2 28 5.2 26.5 6 25l7.5-13V6.5H12Z',
    },
    { line: 'soft', d: 'M11.5 21h9' },
  ],
  inflam_immun: [
    disc,
    { line: 'main', d: 'M16 25v-9L9.5 8.5M16 16l6.5-7.5M7 12l4 4.5M25 12l-4 4.5' },
  ],
  thyroid: [
    {
      fill: 'main',
      d: 'M14.5 12C13 7 7.5 6 6.5 11s1.5 14 5.5 14c3.5 0 3.5-6 2.5-13ZM17.5 12c1.5-5 7-6 8-1S24 25 20 25c-3.5 0-3.5-6-2.5-13Z',
    },
    { fill: 'soft', d: circle(16, 16, 2.6) },
  ],
  autoantibody: [
    { line: 'main', d: `${circle(16, 16, 11.5)}${circle(16, 16, 6.5)}` },
    { fill: 'main', d: circle(16, 16, 2.4) },
  ],
  other: [
    disc,
    { fill: 'main', d: `${circle(9.5, 16, 2.2)}${circle(16, 16, 2.2)}${circle(22.5, 16, 2.2)}` },
  ],
  urinalysis: [
    { fill: 'main', d: 'M7 6h18l-2 19.5a2.8 2.8 0 0 1-2.8 2.5h-8.4A2.8 2.8 0 0 1 9 25.5Z' },
    { line: 'soft', d: 'M11 14h10' },
  ],
  urine_protein: [disc, { line: 'main', d: `${circle(16, 16, 9)}M16 10.5V16l4 2.5` }],
}

interface CardIconProps {
  name: CardIconName
  themeColor: string
  themeBg: string
}

export function CardIcon({ name, themeColor, themeBg }: CardIconProps) {
  const colours = { main: themeColor, faint: themeColor, soft: themeBg, rose: C.roseSoft }
  return (
    <Svg aria-hidden width={28} height={28} viewBox="0 0 32 32" fill="none">
      {SHAPES[name].map(({ fill, line, d }) => (
        <Path
          key={d}
          d={d}
          fill={fill ? colours[fill] : 'none'}
          fillOpacity={fill === 'faint' ? 0.2 : 1}
          stroke={line && colours[line]}
          strokeWidth={2}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      ))}
    </Svg>
  )
}
