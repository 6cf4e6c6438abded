import { Circle, G, Path, Rect, type SvgProps } from 'react-native-svg'
import { Tile, Word } from '@/onboarding/pictures/picture-parts'
import { C } from '@/ui/tokens'

const TREND = [
  [140, 158],
  [171, 142],
  [202, 147],
  [233, 130],
  [264, 134],
  [295, 117],
] as const
const RAYS = [0, 45, 90, 135, 180, 225, 270, 315]

/** A paper report becomes the card of a value with its trend. */
export function SvgIntro1Metrics(props: SvgProps) {
  return (
    <Tile name="metrics" tint={C.skySoft} {...props}>
      <G transform="rotate(-7 76 110)">
        <Rect x={28} y={48} width={96} height={124} rx={8} fill={C.paper} />
        <Rect x={40} y={62} width={44} height={8} rx={4} fill={C.sky} fillOpacity={0.6} />
        {[68, 46, 68, 46, 68].map((width, line) => (
          <Rect
            key={line}
            x={40}
            y={84 + line * 15}
            width={width}
            height={5}
            rx={2.5}
            fill={C.inkGhost}
          />
        ))}
      </G>
      <Rect x={118} y={44} width={200} height={132} rx={18} fill={C.paper} />
      <Word name="c3" x={140} y={71} color={C.inkSoft} />
      <Word name="steady" x={300} y={71} color={C.sage} end="right" />
      <Circle cx={270} cy={67} r={3} fill={C.sage} />
      <Word name="value" x={139} y={105} color={C.ink} />
      <Word name="unit" x={204} y={105} color={C.inkMute} />
      <Path
        d={`M${TREND.map((point) => point.join(' ')).join('L')}`}
        stroke={C.sage}
        strokeWidth={2.5}
        strokeLinecap="round"
        strokeLinejoin="round"
        fill="none"
      />
      {TREND.map(([x, y]) => (
        <Circle key={x} cx={x} cy={y} r={3.6} fill={C.paper} stroke={C.sage} strokeWidth={2} />
      ))}
      <G transform="translate(118 44)">
        <Circle r={17} fill={C.sage} />
        <Circle r={2.6} fill={C.paper} />
        {RAYS.map((turn) => (
          <Path
            key={turn}
            d="M0 -5.6V-9"
            transform={`rotate(${turn})`}
            stroke={C.paper}
            strokeWidth={1.9}
            strokeLinecap="round"
          />
        ))}
      </G>
    </Tile>
  )
}
