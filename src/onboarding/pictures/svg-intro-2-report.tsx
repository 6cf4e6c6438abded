import { Circle, G, Path, Rect, type SvgProps } from 'react-native-svg'
import { Leaf, Tile, Word } from '@/onboarding/pictures/picture-parts'
import { C } from '@/ui/tokens'

const ROWS = ['illness', 'orders', 'trends'] as const

/** The report for the doctor, with its summary. */
export function SvgIntro2Report(props: SvgProps) {
  return (
    <Tile name="report" tint={C.sageSoft} {...props}>
      <Leaf x={-22} y={-14} scale={1.15} opacity={0.16} />
      <G transform="rotate(5 169 110)">
        <Rect x={108} y={22} width={150} height={176} rx={13} fill={C.paper} />
      </G>
      <G transform="rotate(-3 169 110)">
        <Rect x={86} y={28} width={166} height={164} rx={14} fill={C.paper} />
        <Word name="report" x={100} y={53} color={C.ink} />
        <Rect x={212} y={41} width={26} height={15} rx={4} stroke={C.overlaySoft} fill="none" />
        <Word name="pdf" x={225} y={51.6} color={C.inkMute} end="middle" />

        <Rect x={98} y={65} width={142} height={48} rx={9} fill={C.sageSoft} />
        <Circle cx={111} cy={78} r={1.7} fill={C.sageDeep} />
        <Path
          d="M111 71.5v2.6M111 81.9v2.6M104.5 78h2.6M114.9 78h2.6"
          stroke={C.sageDeep}
          strokeWidth={1.4}
          strokeLinecap="round"
        />
        <Word name="summary" x={121} y={81.6} color={C.sageDeep} />
        <Rect x={108} y={90} width={118} height={5} rx={2.5} fill={C.sageMid} />
        <Rect x={108} y={101} width={92} height={5} rx={2.5} fill={C.sageMid} fillOpacity={0.6} />

        {ROWS.map((name, row) => (
          <G key={name} transform={`translate(105 ${129 + row * 21})`}>
            <Circle r={6.5} fill={C.sage} />
            <Path
              d="M-2.8 0.2-0.8 2.3 3-2"
              stroke={C.paper}
              strokeWidth={1.6}
              strokeLinecap="round"
              strokeLinejoin="round"
              fill="none"
            />
            <Word name={name} x={12} y={3.8} color={C.inkSoft} />
          </G>
        ))}
        <G transform="translate(216 150)">
          <Circle r={20} fill={C.sage} />
          <Path
            d="M0-8.5V3M-4.8-1.6 0 3.2 4.8-1.6M-8 4.2V8H8V4.2"
            stroke={C.paper}
            strokeWidth={2.1}
            strokeLinecap="round"
            strokeLinejoin="round"
            fill="none"
          />
        </G>
      </G>
    </Tile>
  )
}
